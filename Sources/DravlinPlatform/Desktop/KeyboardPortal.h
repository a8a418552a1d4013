#pragma once

#include "X11/DesktopError.h"

#include <chrono>

// The keyboard of a Wayland desktop, whose native windows take no other keys. The desktop asks the user whether Dravlin
// may press some: at most once in a launch, and never again where it remembers the answer. Safe to call from every
// thread.
namespace KeyboardPortal {

enum class Access { allowed, undecided, refused };

// The first call has the user asked. Waits so long for the answer, which counts whenever it comes, until the desktop
// ends the session. Where it remembers the answer, the next call begins another.
Access access(std::chrono::milliseconds patience = {});

// By Linux's own numbers. The keys go down one after the other, and up again. Throws refused.
void press(const QList<int>& keys);

}

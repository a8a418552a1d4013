#pragma once

#include "X11/DesktopError.h"

#include <QList>

#include <functional>
#include <stop_token>

// The keyboard of a Wayland desktop, whose native windows take no other keys. Safe to call from every thread.
namespace KeyboardPortal {

// Whether Dravlin may press keys. Where it may not, or no more, the desktop asks the user, unless it remembers that
// they agreed. Calls back before that and waits for the answer; a stop takes the question away and counts as a no.
bool isAllowed(
    const std::stop_token& stop, const std::function<void()>& beforeQuestion = [] {});

// By Linux's own numbers. The keys go down one after the other, stay there until they have had their effect, 200 ms at
// most, and go up again. Throws refused.
void press(
    const QList<int>& keys, const std::function<bool()>& haveWorked = [] { return true; });

}

#pragma once

#include "Desktop/ApplicationWindows.h"

namespace SelectedText {

// What is selected in the program of this window, exactly as it stands there; empty when nothing is. Asks that program,
// so call it off the main thread. Throws DesktopError.
QString in(const ApplicationWindow& window);

// What was selected last, in whatever program, for the middle mouse button. The same holds for this call.
QString latest();

}

#pragma once

#include "Desktop/ApplicationWindows.h"

// Lets the window manager keep a window in front of another, as it does with a dialog. For two of ours that Qt must not
// know as dialog and owner, since it would keep the keys from both at once. Throws DesktopError.
void keepInFrontOf(const ApplicationWindow& owner, const ApplicationWindow& window);

#pragma once

#include "Desktop/ApplicationWindows.h"
#include "Windows/WindowGeometry.h"

// Where the windows of other programs are: with their borders and without their shadows, in the pixels of Displays.
// Safe to call from every thread. Throws DesktopError when the X server goes away.
namespace WindowFrames {

// Nothing once the window has closed.
std::optional<WindowRect> frame(const ApplicationWindow& window);

// Brings it there, out of full screen if need be, as far as its least size and its steps of size allow. False when it
// is gone, has one fixed size, or when the window manager leaves it where it was. Takes a third of a second, and a
// little more than one where nothing happens.
bool move(const ApplicationWindow& window, const WindowRect& frame);

}

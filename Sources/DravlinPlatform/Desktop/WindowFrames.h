#pragma once

#include "Desktop/ApplicationWindows.h"
#include "Windows/WindowGeometry.h"

struct WindowPlace {
    WindowRect frame;
    QList<quint32> filling = {}; // as the window manager marks one that is maximized there, or fills the whole screen
};

// Where windows are: with their borders and without their shadows, in the pixels of Displays. Safe to call from every
// thread. Throws DesktopError when the X server goes away.
namespace WindowFrames {

// Nothing once the window has closed.
std::optional<WindowRect> frame(const ApplicationWindow& window);

enum class Aim {
    frame,
    display // which a window of one fixed size can reach, too
};

// Brings it there, out of full screen or from the task bar if need be, as far as its least size and its steps of size
// allow. Gives the place where it was. Nothing when it is gone, when its size is fixed, or when the window manager
// leaves it where it was. Takes a third of a second, and a little more than one where nothing happens.
std::optional<WindowPlace> move(const ApplicationWindow& window, const WindowPlace& place, Aim aim = Aim::frame);

}

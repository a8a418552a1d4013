#pragma once

#include "Windows/WindowGeometry.h"

// The displays as other programs' windows are placed on them: in pixels of the X server, and without what panels keep
// for themselves. Qt scales its own, and forgets the panels as soon as there are two. Safe to call from every thread.
namespace Displays {

enum class Sources {
    all,
    x11 // for the main thread, which waits for no panel's answer
};

// The main one first. Throws DesktopError.
QList<WindowDisplayGeometry> all(Sources sources = Sources::all);

}

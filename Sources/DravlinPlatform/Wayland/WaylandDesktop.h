#pragma once

#include <QtGlobal>

// There X11, and with it Dravlin, sees and reaches only the programs that run through XWayland.
inline bool isWaylandDesktop() { return !qEnvironmentVariableIsEmpty("WAYLAND_DISPLAY"); }

#pragma once

#include <QByteArray>

#include <wayland-client.h>

namespace Wayland {

// What the program calls itself whose window is in use. Sway, labwc, Hyprland and others tell everybody; elsewhere it
// is empty.
QByteArray activeProgram();

// The protocol behind it, as far as it is needed.
struct WindowListProtocol {
    enum ListEvent { newWindow };
    enum WindowEvent { program = 1, state = 4 };
    static constexpr quint32 active = 2; // among its states
    static const wl_interface list, window;
};

}

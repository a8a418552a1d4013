#pragma once

#include "Base/Descriptor.h"
#include "Wayland/Object.h"
#include "X11/Keyboard.h"

namespace Wayland {

// What stands on the keys, as programs are told.
struct Keymap {
    quint32 format = 0, size = 0;
    Descriptor file;
};

// A second keyboard with the keys and the layout of the user's own, where every program may have one: on Sway, labwc,
// Hyprland and others. When it goes, its keys go up.
class VirtualKeyboard {
public:
    // Throws DesktopError, also where the compositor gives us none. When the last one has gone, and the user has
    // pressed no key since, there is none to be like: then it takes the former keys.
    explicit VirtualKeyboard(Keymap& former);

    enum class Change : quint32 { release, press };
    // By Linux's own numbers. Returns once the compositor has handed it on.
    void send(Change change, int key);

    // The protocol behind it, as far as it is needed.
    struct Protocol {
        enum ManagerRequest { create };
        enum KeyboardRequest { setKeymap, changeKey, setModifiers };
        static const wl_interface manager, keyboard;
    };

private:
    void onRegistry(quint32 event, const wl_argument* arguments);
    void onUserKeyboard(quint32 event, const wl_argument* arguments);
    void catchUp();

    Keymap& m_keymap;
    X11::Connection m_connection;
    const X11::Keyboard m_layouts;
    const std::unique_ptr<wl_display, decltype(&wl_display_disconnect)> m_display;
    Object m_registry, m_seat, m_manager, m_userKeyboard, m_keyboard;
    quint32 m_modifiers = 0;
};

}

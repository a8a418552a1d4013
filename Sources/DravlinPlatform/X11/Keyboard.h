#pragma once

#include "X11/Connection.h"

namespace X11 {

// Which keys the keyboard has and what stands on them, as it is right now.
class Keyboard {
public:
    explicit Keyboard(Connection& connection);

    // The key that gives this symbol in the layout in use, or in any other: with Cyrillic letters on the keys, programs
    // take Ctrl with the key that has the V of the second layout. Throws refused when there is none.
    quint8 key(xcb_keysym_t wanted) const;

    // Keys such as Shift that are down right now. Caps Lock and Num Lock are states, not held keys.
    QList<quint8> heldModifiers() const;
    // The bit that stands for Num Lock in the state of a key press.
    quint16 numLock() const;

private:
    std::optional<quint8> find(xcb_keysym_t wanted) const;
    int layoutInUse() const;

    Connection& m_connection;
    quint8 m_first = 0;
    Owned<xcb_get_keyboard_mapping_reply_t> m_symbols;
    Owned<xcb_get_modifier_mapping_reply_t> m_modifiers;
};

}

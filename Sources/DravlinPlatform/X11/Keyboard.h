#pragma once

#include "X11/Connection.h"

#include <chrono>
#include <stop_token>

namespace X11 {

constexpr xcb_keysym_t leftShift = 0xFFE1;
constexpr xcb_keysym_t leftControl = 0xFFE3;

// Until the user has let go of all keys, for some seconds at most.
void waitForReleasedKeys(Connection& connection);

// Which keys the keyboard has and what stands on them, as it is right now. Of several that is the one that the user
// pressed a key on last: each has a layout of its own, also the one that the server keeps for programs that press keys.
class Keyboard {
public:
    explicit Keyboard(Connection& connection); // throws DesktopError::notReachable

    // As XInput numbers them.
    quint8 device() const { return m_device; }

    // From now on the connection gets an event when the layouts change or the user switches to another of them. Gives
    // the type of those events.
    static quint8 watch(Connection& connection);

    // The key that has this symbol in the layout in use, or else in the first that has it: with Cyrillic letters on the
    // keys, programs take Ctrl with the key that has the V of a Latin layout.
    std::optional<quint8> key(xcb_keysym_t wanted) const;
    // The symbol that Shift makes of this one, in the same layout.
    std::optional<xcb_keysym_t> shifted(xcb_keysym_t symbol) const;

    int layoutInUse() const { return m_layoutInUse; }
    // Keys such as Shift that are down right now. Caps Lock and Num Lock are states, not held keys.
    QList<quint8> heldModifiers() const;
    QList<quint8> otherHeldKeys() const;
    // Whether what is pressed next comes with one of them.
    bool hasModifier() const;
    // Where the X server never hears that a key has gone up, it goes on repeating it, and ignores the next press. Has
    // it count all keys as up, as soon as the user holds no modifier.
    void letGoOfLostKeys(const std::stop_token& stop) const;
    // The bit that stands for Num Lock in the state of a key press.
    quint16 numLock() const;
    // How long a key is held until it repeats itself for the first time, and then until it does so again.
    std::array<std::chrono::milliseconds, 2> timesToRepeat() const;
    // How long a key must be down to count, for whoever touches others by mistake. Mostly nothing.
    std::chrono::milliseconds timeToCount() const;
    // Whether a modifier stays for the next key, for whoever can't hold two. Two keys down at once may end that for
    // good.
    bool hasStickyModifiers() const;

private:
    struct Key {
        quint8 code;
        QList<QList<xcb_keysym_t>> layouts; // in each: alone, with Shift
    };

    bool isModifier(quint8 code) const;
    QList<quint8> heldKeys() const;

    Connection& m_connection;
    const quint8 m_device;
    QList<Key> m_keys;
    int m_layoutInUse = 0;
    Owned<xcb_get_modifier_mapping_reply_t> m_modifiers;
};

}

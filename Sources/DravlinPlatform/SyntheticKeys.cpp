#include "SyntheticKeys.h"

#include "X11/Connection.h"

#include <xcb/xtest.h>

#include <span>

using namespace X11;

namespace {

constexpr xcb_keysym_t letterV = 0x0076;
constexpr xcb_keysym_t leftControl = 0xFFE3;

bool hasTestExtension(Connection& connection)
{
    const auto* extension = xcb_get_extension_data(connection, &xcb_test_id);
    return extension && extension->present;
}

class Keyboard {
public:
    explicit Keyboard(Connection& connection) : m_connection(connection)
    {
        const auto* setup = xcb_get_setup(connection);
        m_first = setup->min_keycode;
        m_mapping = connection.reply(xcb_get_keyboard_mapping_reply,
            xcb_get_keyboard_mapping(connection, m_first, quint8(setup->max_keycode - m_first + 1)));
        if (!m_mapping)
            throw Error(DesktopError::notReachable);
    }

    // The key that gives this symbol in the layout in use, or in any other: with Cyrillic letters on the keys, programs
    // take Ctrl with the key that has the V of the second layout.
    quint8 key(xcb_keysym_t wanted) const
    {
        const int columns = m_mapping->keysyms_per_keycode;
        const std::span symbols(xcb_get_keyboard_mapping_keysyms(m_mapping.get()),
            std::size_t(xcb_get_keyboard_mapping_keysyms_length(m_mapping.get())));
        const int columnInUse = 2 * layoutInUse();
        quint8 found = 0;
        for (std::size_t index = 0; index < symbols.size(); ++index) {
            if (symbols[index] != wanted)
                continue;
            const auto code = quint8(m_first + int(index) / columns);
            if (int(index) % columns == columnInUse)
                return code;
            if (found == 0)
                found = code;
        }
        if (found == 0)
            throw Error(DesktopError::refused);
        return found;
    }

    // Keys such as Shift that are down right now. Caps Lock and Num Lock are states, not held keys.
    QList<quint8> heldModifiers() const
    {
        const auto down = m_connection.reply(xcb_query_keymap_reply, xcb_query_keymap(m_connection));
        const auto modifiers =
            m_connection.reply(xcb_get_modifier_mapping_reply, xcb_get_modifier_mapping(m_connection));
        if (!down || !modifiers)
            throw Error(DesktopError::notReachable);
        QList<quint8> held;
        const std::span codes(xcb_get_modifier_mapping_keycodes(modifiers.get()),
            std::size_t(xcb_get_modifier_mapping_keycodes_length(modifiers.get())));
        for (const xcb_keycode_t code : codes) {
            if (code != 0 && (down->keys[code / 8] >> (code % 8) & 1) != 0)
                held.append(code);
        }
        return held;
    }

private:
    int layoutInUse() const
    {
        const auto pointer =
            m_connection.reply(xcb_query_pointer_reply, xcb_query_pointer(m_connection, m_connection.root()));
        return pointer ? pointer->mask >> 13 & 3 : 0; // XKB keeps the layout in these two bits
    }

    Connection& m_connection;
    quint8 m_first = 0;
    Owned<xcb_get_keyboard_mapping_reply_t> m_mapping;
};

}

bool SyntheticKeys::areAvailable()
{
    try {
        Connection connection;
        return hasTestExtension(connection) && connection.number(connection.root(), "_NET_SUPPORTING_WM_CHECK");
    } catch (const Error<DesktopError>&) {
        return false;
    }
}

void SyntheticKeys::paste()
{
    Connection connection;
    if (!hasTestExtension(connection))
        throw Error(DesktopError::refused);
    const Keyboard keyboard(connection);
    const quint8 control = keyboard.key(leftControl);
    const quint8 letter = keyboard.key(letterV);
    const auto send = [&](quint8 eventType, quint8 key) {
        xcb_test_fake_input(connection, eventType, key, XCB_CURRENT_TIME, XCB_WINDOW_NONE, 0, 0, 0);
    };
    for (const quint8 key : keyboard.heldModifiers())
        send(XCB_KEY_RELEASE, key);
    send(XCB_KEY_PRESS, control);
    send(XCB_KEY_PRESS, letter);
    send(XCB_KEY_RELEASE, letter);
    send(XCB_KEY_RELEASE, control);
    if (!connection.reply(xcb_get_input_focus_reply, xcb_get_input_focus(connection)))
        throw Error(DesktopError::notReachable);
}

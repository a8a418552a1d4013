#include "X11/Keyboard.h"

#include <span>

using namespace X11;

namespace {

constexpr xcb_keysym_t numLockKey = 0xFF7F;

}

Keyboard::Keyboard(Connection& connection) : m_connection(connection)
{
    const auto* setup = xcb_get_setup(connection);
    m_first = setup->min_keycode;
    m_symbols = connection.reply(xcb_get_keyboard_mapping_reply,
        xcb_get_keyboard_mapping(connection, m_first, quint8(setup->max_keycode - m_first + 1)));
    m_modifiers = connection.reply(xcb_get_modifier_mapping_reply, xcb_get_modifier_mapping(connection));
    if (!m_symbols || !m_modifiers)
        throw Error(DesktopError::notReachable);
}

quint8 Keyboard::key(xcb_keysym_t wanted) const
{
    const auto found = find(wanted);
    if (!found)
        throw Error(DesktopError::refused);
    return *found;
}

std::optional<quint8> Keyboard::find(xcb_keysym_t wanted) const
{
    const int columns = m_symbols->keysyms_per_keycode;
    const std::span symbols(xcb_get_keyboard_mapping_keysyms(m_symbols.get()),
        std::size_t(xcb_get_keyboard_mapping_keysyms_length(m_symbols.get())));
    const int columnInUse = 2 * layoutInUse();
    std::optional<quint8> found;
    for (std::size_t index = 0; index < symbols.size(); ++index) {
        if (symbols[index] != wanted)
            continue;
        const auto code = quint8(m_first + int(index) / columns);
        if (int(index) % columns == columnInUse)
            return code;
        if (!found)
            found = code;
    }
    return found;
}

QList<quint8> Keyboard::heldModifiers() const
{
    const auto down = m_connection.reply(xcb_query_keymap_reply, xcb_query_keymap(m_connection));
    if (!down)
        throw Error(DesktopError::notReachable);
    QList<quint8> held;
    const std::span codes(xcb_get_modifier_mapping_keycodes(m_modifiers.get()),
        std::size_t(xcb_get_modifier_mapping_keycodes_length(m_modifiers.get())));
    for (const xcb_keycode_t code : codes) {
        if (code != 0 && (down->keys[code / 8] >> (code % 8) & 1) != 0)
            held.append(code);
    }
    return held;
}

quint16 Keyboard::numLock() const
{
    const auto wanted = find(numLockKey);
    const int keysOfModifier = m_modifiers->keycodes_per_modifier;
    const auto* codes = xcb_get_modifier_mapping_keycodes(m_modifiers.get());
    constexpr int modifierCount = 8;
    for (int index = 0; index < modifierCount * keysOfModifier; ++index) {
        if (wanted && codes[index] == *wanted)
            return quint16(1 << index / keysOfModifier);
    }
    return 0;
}

int Keyboard::layoutInUse() const
{
    const auto pointer =
        m_connection.reply(xcb_query_pointer_reply, xcb_query_pointer(m_connection, m_connection.root()));
    return pointer ? pointer->mask >> 13 & 3 : 0; // XKB keeps the layout in these two bits
}

#include "X11/Keyboard.h"

#include "Background/Pause.h"

#include <xcb/xinput.h>

#include <span>
#include <thread>

// This header of C's has a field named after one of our keywords.
#define explicit explicit_
#include <xcb/xkb.h>
#undef explicit

using namespace X11;

namespace {

constexpr xcb_keysym_t numLockKey = 0xFF7F;

// The server's plain table of keys doesn't tell where a third layout begins, and a switch of layouts isn't announced.
// Its keyboard extension knows both.
const xcb_query_extension_reply_t& useKeyboardExtension(Connection& connection)
{
    const auto* extension = xcb_get_extension_data(connection, &xcb_xkb_id);
    if (!extension || !extension->present)
        throw Error(DesktopError::notReachable);
    xcb_discard_reply(
        connection, xcb_xkb_use_extension(connection, XCB_XKB_MAJOR_VERSION, XCB_XKB_MINOR_VERSION).sequence);
    return *extension;
}

quint8 deviceInUse(Connection& connection)
{
    const auto devices =
        connection.reply(xcb_input_xi_query_device_reply, xcb_input_xi_query_device(connection, XCB_INPUT_DEVICE_ALL));
    if (!devices)
        throw Error(DesktopError::notReachable);
    std::optional<quint8> lastUsed;
    QList<quint8> present; // the one for programs comes first, and the newest last
    for (auto device = xcb_input_xi_query_device_infos_iterator(devices.get()); device.rem > 0;
         xcb_input_xi_device_info_next(&device)) {
        if (device.data->type == XCB_INPUT_DEVICE_TYPE_SLAVE_KEYBOARD && device.data->enabled)
            present.append(quint8(device.data->deviceid));
        if (device.data->type != XCB_INPUT_DEVICE_TYPE_MASTER_KEYBOARD || lastUsed)
            continue;
        for (auto part = xcb_input_xi_device_info_classes_iterator(device.data); part.rem > 0;
             xcb_input_device_class_next(&part)) {
            if (part.data->type == XCB_INPUT_DEVICE_CLASS_TYPE_KEY)
                lastUsed = quint8(part.data->sourceid);
        }
    }
    if (present.isEmpty())
        throw Error(DesktopError::notReachable);
    return lastUsed && present.contains(*lastUsed) ? *lastUsed : present.last(); // it may be gone by now
}

QList<QList<xcb_keysym_t>> layoutsOf(const xcb_xkb_key_sym_map_t& key)
{
    const xcb_keysym_t* symbols = xcb_xkb_key_sym_map_syms(&key);
    QList<QList<xcb_keysym_t>> layouts;
    for (int count = key.groupInfo & 0x0F; count > 0; --count, symbols += key.width)
        layouts.emplaceBack(symbols, symbols + std::min(int(key.width), 2));
    return layouts;
}

// How keys behave, as the user has set it.
Owned<xcb_xkb_get_controls_reply_t> controlsOf(Connection& connection)
{
    auto controls =
        connection.reply(xcb_xkb_get_controls_reply, xcb_xkb_get_controls(connection, XCB_XKB_ID_USE_CORE_KBD));
    return controls ? std::move(controls) : throw Error(DesktopError::notReachable);
}

}

void X11::waitForReleasedKeys(Connection& connection)
{
    using namespace std::chrono_literals;
    const auto isAnyHeld = [&] {
        const auto keys = connection.reply(xcb_query_keymap_reply, xcb_query_keymap(connection));
        return keys && std::ranges::any_of(keys->keys, [](quint8 eight) { return eight != 0; });
    };
    for (const QDeadlineTimer patience(3s); isAnyHeld() && !patience.hasExpired();)
        std::this_thread::sleep_for(10ms);
}

Keyboard::Keyboard(Connection& connection) : m_connection(connection), m_device(deviceInUse(connection))
{
    useKeyboardExtension(connection);
    const auto map = connection.reply(xcb_xkb_get_map_reply,
        xcb_xkb_get_map(
            connection, m_device, XCB_XKB_MAP_PART_KEY_SYMS, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0));
    const auto state =
        connection.reply(xcb_xkb_get_state_reply, xcb_xkb_get_state(connection, XCB_XKB_ID_USE_CORE_KBD));
    m_modifiers = connection.reply(xcb_get_modifier_mapping_reply, xcb_get_modifier_mapping(connection));
    if (!map || !state || !m_modifiers)
        throw Error(DesktopError::notReachable);

    m_layoutInUse = state->group;
    xcb_xkb_get_map_map_t parts = {};
    parts.syms_rtrn = static_cast<xcb_xkb_key_sym_map_t*>(xcb_xkb_get_map_map(map.get())); // the only part asked for
    quint8 code = map->firstKeySym;
    for (auto key = xcb_xkb_get_map_map_syms_rtrn_iterator(map.get(), &parts); key.rem > 0;
         xcb_xkb_key_sym_map_next(&key))
        m_keys.append({code++, layoutsOf(*key.data)});
}

quint8 Keyboard::watch(Connection& connection)
{
    const quint8 eventType = useKeyboardExtension(connection).first_event;
    constexpr quint16 ofLayouts = XCB_XKB_EVENT_TYPE_NEW_KEYBOARD_NOTIFY | XCB_XKB_EVENT_TYPE_MAP_NOTIFY;
    constexpr quint16 parts = XCB_XKB_MAP_PART_KEY_SYMS | XCB_XKB_MAP_PART_MODIFIER_MAP;
    xcb_xkb_select_events_details_t details = {};
    details.affectState = details.stateDetails = XCB_XKB_STATE_PART_GROUP_STATE; // not each press of Shift
    xcb_xkb_select_events_aux(connection, XCB_XKB_ID_USE_CORE_KBD, ofLayouts | XCB_XKB_EVENT_TYPE_STATE_NOTIFY, 0,
        ofLayouts, parts, parts, &details);
    return eventType;
}

std::optional<quint8> Keyboard::key(xcb_keysym_t wanted) const
{
    if (wanted == XCB_NO_SYMBOL)
        return std::nullopt;
    for (const int layout : {m_layoutInUse, 0, 1, 2, 3}) {
        for (const int level : {0, 1}) {
            for (const Key& key : m_keys) { // one with fewer layouts begins anew with its first
                if (!key.layouts.isEmpty() && key.layouts[layout % key.layouts.size()].value(level) == wanted)
                    return key.code;
            }
        }
    }
    return std::nullopt;
}

std::optional<xcb_keysym_t> Keyboard::shifted(xcb_keysym_t symbol) const
{
    for (const int layout : {m_layoutInUse, 0, 1, 2, 3}) {
        for (const Key& key : m_keys) {
            const auto symbols = key.layouts.value(key.layouts.isEmpty() ? 0 : layout % key.layouts.size());
            if (symbols.size() == 2 && symbols.front() == symbol)
                return symbols.back();
        }
    }
    return std::nullopt;
}

bool Keyboard::isModifier(quint8 code) const
{
    const std::span codes(xcb_get_modifier_mapping_keycodes(m_modifiers.get()),
        std::size_t(xcb_get_modifier_mapping_keycodes_length(m_modifiers.get())));
    return std::ranges::find(codes, code) != codes.end();
}

QList<quint8> Keyboard::heldKeys() const
{
    const auto down = m_connection.reply(xcb_query_keymap_reply, xcb_query_keymap(m_connection));
    if (!down)
        throw Error(DesktopError::notReachable);
    QList<quint8> held;
    for (int code = 0; code < 8 * int(std::size(down->keys)); ++code) {
        if ((down->keys[code / 8] >> (code % 8) & 1) != 0)
            held.append(quint8(code));
    }
    return held;
}

// By joining each keyboard anew to the one that programs know, which lets go of all keys. GNOME 51 would ask the user
// before a program may release one.
void Keyboard::letGoOfLostKeys(const std::stop_token& stop) const
{
    using namespace std::chrono_literals;
    const auto devices = m_connection.reply(
        xcb_input_xi_query_device_reply, xcb_input_xi_query_device(m_connection, XCB_INPUT_DEVICE_ALL));
    QList<quint8> held = heldKeys();
    while (std::ranges::any_of(held, std::bind_front(&Keyboard::isModifier, this))) {
        if (!pause(2ms, stop)) // and no longer: the next letter may come with Shift
            return;
        held = heldKeys();
    }
    if (!devices || held.isEmpty())
        return;
    for (auto device = xcb_input_xi_query_device_infos_iterator(devices.get()); device.rem > 0;
         xcb_input_xi_device_info_next(&device)) {
        if (device.data->type != XCB_INPUT_DEVICE_TYPE_SLAVE_KEYBOARD)
            continue;
        const xcb_input_attach_slave_t change{XCB_INPUT_HIERARCHY_CHANGE_TYPE_ATTACH_SLAVE, sizeof change / 4,
            device.data->deviceid, device.data->attachment};
        xcb_input_xi_change_hierarchy(m_connection, 1, reinterpret_cast<const xcb_input_hierarchy_change_t*>(&change));
    }
    m_connection.reply(xcb_get_input_focus_reply, xcb_get_input_focus(m_connection)); // it has done so by then
}

QList<quint8> Keyboard::heldModifiers() const
{
    QList<quint8> held = heldKeys();
    held.removeIf([&](quint8 code) { return !isModifier(code); });
    return held;
}

QList<quint8> Keyboard::otherHeldKeys() const
{
    QList<quint8> held = heldKeys();
    held.removeIf([&](quint8 code) { return isModifier(code); });
    return held;
}

bool Keyboard::hasModifier() const
{
    const auto state =
        m_connection.reply(xcb_xkb_get_state_reply, xcb_xkb_get_state(m_connection, XCB_XKB_ID_USE_CORE_KBD));
    if (!state)
        throw Error(DesktopError::notReachable);
    return state->baseMods != 0;
}

quint16 Keyboard::numLock() const
{
    const auto wanted = key(numLockKey);
    const int keysOfModifier = m_modifiers->keycodes_per_modifier;
    const auto* codes = xcb_get_modifier_mapping_keycodes(m_modifiers.get());
    constexpr int modifierCount = 8;
    for (int index = 0; index < modifierCount * keysOfModifier; ++index) {
        if (wanted && codes[index] == *wanted)
            return quint16(1 << index / keysOfModifier);
    }
    return 0;
}

std::array<std::chrono::milliseconds, 2> Keyboard::timesToRepeat() const
{
    const auto controls = controlsOf(m_connection);
    return {std::chrono::milliseconds(controls->repeatDelay), std::chrono::milliseconds(controls->repeatInterval)};
}

std::chrono::milliseconds Keyboard::timeToCount() const
{
    const auto controls = controlsOf(m_connection);
    const bool isSlow = (controls->enabledControls & XCB_XKB_BOOL_CTRL_SLOW_KEYS) != 0;
    return std::chrono::milliseconds(isSlow ? controls->slowKeysDelay : 0);
}

bool Keyboard::hasStickyModifiers() const
{
    return (controlsOf(m_connection)->enabledControls & XCB_XKB_BOOL_CTRL_STICKY_KEYS) != 0;
}

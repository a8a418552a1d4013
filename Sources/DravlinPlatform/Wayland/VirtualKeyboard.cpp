#include "Wayland/VirtualKeyboard.h"

using namespace Wayland;
using Protocol = VirtualKeyboard::Protocol;

namespace {

const wl_interface* nothing[4] = {};
const wl_interface* keyboardOfSeat[2] = {&wl_seat_interface, &Protocol::keyboard};
const wl_message managerRequests[1] = {{"create_virtual_keyboard", "on", keyboardOfSeat}};
const wl_message keyboardRequests[3] = {
    {"keymap", "uhu", nothing}, {"key", "uuu", nothing}, {"modifiers", "uuuu", nothing}};

template <typename... Arguments>
void request(const Object& object, quint32 what, Arguments... arguments)
{
    wl_proxy_marshal_flags(object.get(), what, nullptr, 1, 0, arguments...);
}

}

const wl_interface Protocol::manager{"zwp_virtual_keyboard_manager_v1", 1, 1, managerRequests, 0, nullptr};
const wl_interface Protocol::keyboard{"zwp_virtual_keyboard_v1", 1, 3, keyboardRequests, 0, nullptr};

VirtualKeyboard::VirtualKeyboard(Keymap& former)
    : m_keymap(former), m_layouts(m_connection), m_display(wl_display_connect(nullptr), wl_display_disconnect)
{
    require(m_display != nullptr, DesktopError::notReachable);
    m_registry = listenTo<&VirtualKeyboard::onRegistry>(wl_display_get_registry(m_display.get()), this);
    catchUp();
    require(m_seat && m_manager, DesktopError::refused);
    m_userKeyboard = listenTo<&VirtualKeyboard::onUserKeyboard>(
        wl_seat_get_keyboard(reinterpret_cast<wl_seat*>(m_seat.get())), this);
    catchUp();
    require(m_keymap.file.get() >= 0, DesktopError::refused);
    m_keyboard.reset(
        wl_proxy_marshal_flags(m_manager.get(), Protocol::create, &Protocol::keyboard, 1, 0, m_seat.get(), nullptr));
    // Programs get new keys whenever those of another keyboard are pressed, and GTK then takes a first Shift+Insert for
    // Insert alone. So ours has the same.
    request(m_keyboard, Protocol::setKeymap, m_keymap.format, m_keymap.file.get(), m_keymap.size);
    catchUp();
}

void VirtualKeyboard::send(Change change, int key)
{
    // By what stands on it: Neo's has Caps Lock on the same key as Shift, and X11 then takes that for the modifier.
    constexpr std::pair<xcb_keysym_t, quint32> modifiers[] = {
        {X11::leftShift, XCB_MOD_MASK_SHIFT}, {X11::leftControl, XCB_MOD_MASK_CONTROL}};
    constexpr int firstKey = 8; // of X11
    for (const auto& [symbol, bit] : modifiers) {
        if (m_layouts.key(symbol) == key + firstKey)
            m_modifiers = change == Change::press ? m_modifiers | bit : m_modifiers & ~bit;
    }
    request(m_keyboard, Protocol::changeKey, 0U, quint32(key), quint32(change));
    request(m_keyboard, Protocol::setModifiers, m_modifiers, 0U, 0U, quint32(m_layouts.layoutInUse()));
    catchUp();
}

void VirtualKeyboard::onRegistry(quint32 event, const wl_argument* arguments)
{
    constexpr quint32 global = 0;
    if (event != global)
        return;
    const auto bind = [&](const wl_interface& kind, Object& object) {
        if (!object && QByteArrayView(arguments[1].s) == kind.name)
            object.reset(static_cast<wl_proxy*>(
                wl_registry_bind(reinterpret_cast<wl_registry*>(m_registry.get()), arguments[0].u, &kind, 1)));
    };
    bind(wl_seat_interface, m_seat);
    bind(Protocol::manager, m_manager);
}

void VirtualKeyboard::onUserKeyboard(quint32 event, const wl_argument* arguments)
{
    constexpr quint32 keymap = 0;
    if (event == keymap)
        m_keymap = {arguments[0].u, arguments[2].u, Descriptor(arguments[1].h)};
}

void VirtualKeyboard::catchUp() { require(wl_display_roundtrip(m_display.get()) >= 0, DesktopError::refused); }

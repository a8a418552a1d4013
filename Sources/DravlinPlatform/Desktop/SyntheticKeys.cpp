#include "Desktop/SyntheticKeys.h"

#include "X11/Keyboard.h"

#include <xcb/xtest.h>

using namespace X11;

namespace {

constexpr xcb_keysym_t letterV = 0x0076;
constexpr xcb_keysym_t leftControl = 0xFFE3;

bool hasTestExtension(Connection& connection)
{
    const auto* extension = xcb_get_extension_data(connection, &xcb_test_id);
    return extension && extension->present;
}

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
    const X11::Keyboard keyboard(connection);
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

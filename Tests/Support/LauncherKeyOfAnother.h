#pragma once

#include "X11/Keyboard.h"

// Another program that has taken Alt+Space.
class LauncherKeyOfAnother {
public:
    LauncherKeyOfAnother()
    {
        const quint8 space = X11::Keyboard(m_connection).key(u' ').value();
        xcb_grab_key(
            m_connection, false, m_connection.root(), XCB_MOD_MASK_1, space, XCB_GRAB_MODE_ASYNC, XCB_GRAB_MODE_ASYNC);
        m_connection.reply(xcb_get_input_focus_reply, xcb_get_input_focus(m_connection)); // by now it has it
    }

private:
    X11::Connection m_connection;
};

#include "X11/QtRequests.h"

#include "X11/Connection.h"

#include <QGuiApplication>

void X11::waitForQt()
{
    const auto* const x11 = qGuiApp->nativeInterface<QNativeInterface::QX11Application>();
    if (x11 && x11->connection())
        Owned<xcb_get_input_focus_reply_t>(
            xcb_get_input_focus_reply(x11->connection(), xcb_get_input_focus(x11->connection()), nullptr));
}

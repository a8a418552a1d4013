#pragma once

#include "X11/Connection.h"

#include <QWindow>

// Changes what a window says of itself to the window manager and to other programs.
inline void setProperty(WId window, const QByteArray& name, xcb_atom_t type, quint8 format, const QByteArray& value)
{
    X11::Connection connection;
    xcb_change_property(connection, XCB_PROP_MODE_REPLACE, xcb_window_t(window), connection.atom(name), type, format,
        quint32(value.size() * 8 / format), value.constData());
    connection.reply(xcb_get_input_focus_reply, xcb_get_input_focus(connection)); // it has arrived
}

inline void setNumbers(WId window, const QByteArray& name, const QList<quint32>& numbers)
{
    setProperty(window, name, XCB_ATOM_CARDINAL, 32,
        {reinterpret_cast<const char*>(numbers.constData()), numbers.size() * qsizetype(sizeof(quint32))});
}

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

// For as long as it lives, a window passes for one of the window manager's, which stands for all native programs of a
// Wayland desktop.
class PassingForWindowManager {
public:
    explicit PassingForWindowManager(WId window)
    {
        X11::Connection connection;
        m_root = connection.root();
        m_manager = connection.numbers(m_root, m_mark);
        setNumbers(m_root, m_mark, {quint32(window)});
    }
    ~PassingForWindowManager() { setNumbers(m_root, m_mark, m_manager); }
    Q_DISABLE_COPY_MOVE(PassingForWindowManager)

private:
    const QByteArray m_mark = "_NET_SUPPORTING_WM_CHECK";
    xcb_window_t m_root;
    QList<quint32> m_manager;
};

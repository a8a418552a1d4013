#pragma once

#include "Desktop/ApplicationWindows.h"
#include "Support/Programs.h"
#include "X11/Connection.h"

#include <QWidget>

// A window that another program seems to have opened: it names a process that isn't ours, and an application.
class OtherWindow : public QWidget {
public:
    explicit OtherWindow(const QByteArray& application = "Other")
    {
        const auto name = [this](const QByteArray& property, xcb_atom_t type, quint8 format, const QByteArray& value) {
            X11::Connection connection;
            xcb_change_property(connection, XCB_PROP_MODE_REPLACE, xcb_window_t(winId()), connection.atom(property),
                type, format, quint32(value.size() * 8 / format), value.constData());
            connection.reply(xcb_get_input_focus_reply, xcb_get_input_focus(connection));
        };
        name("_NET_WM_PID", XCB_ATOM_CARDINAL, 32, {reinterpret_cast<const char*>(&otherProcess), sizeof otherProcess});
        name("WM_CLASS", XCB_ATOM_STRING, 8, application + '\0' + application + '\0');
    }

    // Opens it, and gives it as the launcher finds it.
    ApplicationWindow opened()
    {
        show();
        std::optional<ApplicationWindow> active;
        EXPECT_TRUE(comesTrue([&] {
            active = ApplicationWindows::active();
            return active && active->id == winId();
        }));
        return active.value_or(ApplicationWindow());
    }

private:
    static constexpr quint32 otherProcess = 1;
};

#pragma once

#include "Support/Programs.h"
#include "X11/Connection.h"

#include <xcb/xtest.h>

// Gives the test desktop's keyboard these layouts for as long as it lives: "us,dvorak".
class Layouts {
public:
    static constexpr quint8 shift = 50, alt = 64, capsLock = 66;

    explicit Layouts(const QString& names)
    {
        press({shift}); // the keyboard that tests type on becomes the desktop's, with its layouts, at its first key
        set({names, QStringLiteral("-option"), QStringLiteral("grp:caps_toggle")});
    }
    ~Layouts() { set({QStringLiteral("us"), QStringLiteral("-option")}); }

    void switchToNext() const { press({capsLock}); }

    // Keys by their place, all at once. xdotool would switch layouts to type them.
    static void press(const QList<quint8>& keys)
    {
        const X11::Connection connection;
        for (const quint8 event : std::array<quint8, 2>{XCB_KEY_PRESS, XCB_KEY_RELEASE}) {
            for (const quint8 key : keys)
                xcb_test_fake_input(connection, event, key, XCB_CURRENT_TIME, XCB_WINDOW_NONE, 0, 0, 0);
        }
        connection.reply(xcb_get_input_focus_reply, xcb_get_input_focus(connection));
    }

private:
    static void set(const QStringList& arguments) { outputOf(QStringLiteral("setxkbmap"), arguments); }
};

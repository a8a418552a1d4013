#pragma once

#include "Support/Programs.h"
#include "X11/Connection.h"

#include <xcb/xinput.h>
#include <xcb/xtest.h>

// Gives the test desktop's keyboard these layouts for as long as it lives: "us,us(dvorak)".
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
        for (const quint8 event : std::array<quint8, 2>{XCB_KEY_PRESS, XCB_KEY_RELEASE})
            send(connection, event, keys, 0);
    }

private:
    friend class RealKeyboard;

    static void set(const QStringList& arguments) { outputOf(QStringLiteral("setxkbmap"), arguments); }

    static void send(const X11::Connection& connection, quint8 event, const QList<quint8>& keys, quint8 device)
    {
        for (const quint8 key : keys)
            xcb_test_fake_input(connection, event, key, XCB_CURRENT_TIME, XCB_WINDOW_NONE, 0, 0, device);
        connection.reply(xcb_get_input_focus_reply, xcb_get_input_focus(connection));
    }
};

// The one that a person types on, with a layout that the server's other keyboards don't have, as after an installation.
class RealKeyboard {
public:
    explicit RealKeyboard(const QStringList& layout) // as setxkbmap takes it
    {
        set(layout);
        press({Layouts::shift}); // becomes the desktop's at its first key
    }
    ~RealKeyboard() { set({QStringLiteral("us"), QStringLiteral("-option")}); }

    void press(const QList<quint8>& keys) const
    {
        hold(keys);
        letGo(keys);
    }
    void hold(const QList<quint8>& keys) const { send(XCB_INPUT_DEVICE_KEY_PRESS, keys); }
    void letGo(const QList<quint8>& keys) const { send(XCB_INPUT_DEVICE_KEY_RELEASE, keys); }

private:
    static constexpr quint8 number = 7; // on a virtual X server

    static void set(const QStringList& layout)
    {
        Layouts::set(QStringList{QStringLiteral("-device"), QString::number(number)} + layout);
    }
    static void send(quint8 event, const QList<quint8>& keys)
    {
        const X11::Connection connection;
        const quint8 first = xcb_get_extension_data(connection, &xcb_input_id)->first_event;
        Layouts::send(connection, quint8(first + event), keys, number);
    }
};

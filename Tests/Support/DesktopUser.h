#pragma once

#include "X11/Keyboard.h"

#include <QPoint>

#include <chrono>
#include <functional>

// Presses keys and watches the screen, as people do: what they feel is the time between the two.
class DesktopUser {
public:
    using Milliseconds = std::chrono::duration<double, std::milli>;
    enum Key : xcb_keysym_t { // for Latin letters, the symbol is the character
        space = 0x0020,
        backspace = 0xFF08,
        tab = 0xFF09,
        enter = 0xFF0D,
        escape = 0xFF1B,
        home = 0xFF50,
        up = 0xFF52,
        down = 0xFF54,
        pageUp = 0xFF55,
        pageDown = 0xFF56,
        end = 0xFF57,
        menu = 0xFF67,
        shift = 0xFFE1,
        control = 0xFFE3,
        alt = 0xFFE9,
        deletion = 0xFFFF
    };
    enum Button : quint8 { left = 1, middle = 2, right = 3, wheelUp = 4, wheelDown = 5 };

    DesktopUser();

    void press(const QList<xcb_keysym_t>& keys); // together
    void hold(const QList<xcb_keysym_t>& keys);
    void letGo(const QList<xcb_keysym_t>& keys); // in this order
    void type(QChar character); // with Shift where the layout wants that
    void click(QPoint place, Button button = left);
    static constexpr Milliseconds usualCalm{120};
    // From the press to the last change of what the launcher lists, or would list if it were open. Nothing when the
    // press changed nothing there.
    std::optional<Milliseconds> timeToPicture(const QList<xcb_keysym_t>& keys, Milliseconds calm = usualCalm)
    {
        return timeToPictureAfter([&] { press(keys); }, calm);
    }
    std::optional<Milliseconds> timeToPictureAfter(const std::function<void()>& act, Milliseconds calm = usualCalm,
        Milliseconds patience = std::chrono::milliseconds(500));

    // Whether a program has taken Alt+Space for itself.
    bool isHotKeyTaken();

private:
    void send(quint8 eventType, quint8 detail, QPoint place = {});
    QByteArray picture();

    X11::Connection m_connection;
    const X11::Keyboard m_keyboard;
};

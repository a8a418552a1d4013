#include "Support/DesktopUser.h"

#include <QCoreApplication>
#include <QThread>

#include <xcb/xtest.h>

#include <algorithm>
#include <ranges>

using Clock = std::chrono::steady_clock;

DesktopUser::DesktopUser() : m_keyboard(m_connection) { }

void DesktopUser::press(const QList<xcb_keysym_t>& keys)
{
    hold(keys);
    letGo({keys.rbegin(), keys.rend()});
}

void DesktopUser::hold(const QList<xcb_keysym_t>& keys)
{
    for (const xcb_keysym_t key : keys)
        send(XCB_KEY_PRESS, m_keyboard.key(key).value());
    xcb_flush(m_connection);
}

void DesktopUser::letGo(const QList<xcb_keysym_t>& keys)
{
    for (const xcb_keysym_t key : keys)
        send(XCB_KEY_RELEASE, m_keyboard.key(key).value());
    xcb_flush(m_connection);
}

void DesktopUser::type(QChar character)
{
    const xcb_keysym_t symbol = character.unicode();
    const auto latin = std::views::iota(xcb_keysym_t(space), xcb_keysym_t('~'));
    const bool needsShift = std::ranges::any_of(
        latin, [&](xcb_keysym_t plain) { return plain != symbol && m_keyboard.shifted(plain) == symbol; });
    press(needsShift ? QList<xcb_keysym_t>{shift, symbol} : QList{symbol});
}

void DesktopUser::click(QPoint place, Button button)
{
    send(XCB_MOTION_NOTIFY, 0, place);
    send(XCB_BUTTON_PRESS, button);
    send(XCB_BUTTON_RELEASE, button);
    xcb_flush(m_connection);
}

void DesktopUser::send(quint8 eventType, quint8 detail, QPoint place)
{
    xcb_test_fake_input(
        m_connection, eventType, detail, XCB_CURRENT_TIME, XCB_WINDOW_NONE, qint16(place.x()), qint16(place.y()), 0);
}

std::optional<DesktopUser::Milliseconds> DesktopUser::timeToPictureAfter(
    const std::function<void()>& act, Milliseconds calm, Milliseconds patience)
{
    std::optional<Milliseconds> changed;
    QByteArray last = picture();
    const auto start = Clock::now();
    act();
    for (Milliseconds now(0); now < (changed ? *changed + calm : patience); now = Clock::now() - start) {
        QCoreApplication::processEvents();
        QThread::usleep(300);
        const QByteArray present = picture();
        if (present != last)
            changed = Clock::now() - start;
        last = present;
    }
    return changed;
}

bool DesktopUser::isHotKeyTaken()
{
    // Tries the last of the combinations that Dravlin takes, for when Caps Lock and Num Lock are on. The server lets
    // nobody in between, else the try itself could keep Dravlin from its hot key.
    const auto modifiers = quint16(XCB_MOD_MASK_1 | XCB_MOD_MASK_LOCK | m_keyboard.numLock());
    const quint8 key = m_keyboard.key(space).value();
    xcb_grab_server(m_connection);
    const auto attempt = xcb_grab_key_checked(
        m_connection, false, m_connection.root(), modifiers, key, XCB_GRAB_MODE_ASYNC, XCB_GRAB_MODE_ASYNC);
    xcb_ungrab_key(m_connection, key, m_connection.root(), modifiers);
    xcb_ungrab_server(m_connection);
    return X11::Owned<xcb_generic_error_t>(xcb_request_check(m_connection, attempt)) != nullptr;
}

// Some lines of the screen are enough to notice another list, and quick to read.
QByteArray DesktopUser::picture()
{
    constexpr int width = 600;
    constexpr int height = 420;
    constexpr int distance = 12;
    const auto screen = m_connection.reply(xcb_get_geometry_reply, xcb_get_geometry(m_connection, m_connection.root()));
    QList<xcb_get_image_cookie_t> lines;
    for (int y = 0; screen && y < height; y += distance) {
        lines.append(xcb_get_image(m_connection, XCB_IMAGE_FORMAT_Z_PIXMAP, m_connection.root(),
            qint16((screen->width - width) / 2), qint16((screen->height - height) / 2 + 30 + y), width, 1, ~0U));
    }
    QByteArray picture;
    for (const auto line : lines) {
        if (const auto image = m_connection.reply(xcb_get_image_reply, line))
            picture.append(
                reinterpret_cast<const char*>(xcb_get_image_data(image.get())), xcb_get_image_data_length(image.get()));
    }
    return picture;
}

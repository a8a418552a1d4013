#include "Desktop/Pointer.h"

#include "Pasteboard/PolledStop.h"
#include "X11/KeptConnection.h"

#include <QPoint>

#include <atomic>

namespace {

std::atomic<int> secondClicks = 0; // that may come and are dropped

QPoint placeOfPointer(const X11::Connection& connection)
{
    const auto pointer = connection.reply(xcb_query_pointer_reply, xcb_query_pointer(connection, connection.root()));
    return pointer ? QPoint(pointer->root_x, pointer->root_y) : QPoint();
}

// Until the second click can't come any more, or another one has.
void holdSecondClick(std::chrono::milliseconds interval, int distance, const std::stop_token& stop)
{
    const PolledStop stopped(stop);
    const X11::Connection connection; // whatever becomes of us, the server ends it all with this
    // At each press, the server waits for our word on it.
    xcb_grab_button(connection, false, connection.root(), XCB_EVENT_MASK_BUTTON_PRESS | XCB_EVENT_MASK_BUTTON_RELEASE,
        XCB_GRAB_MODE_SYNC, XCB_GRAB_MODE_ASYNC, XCB_WINDOW_NONE, XCB_CURSOR_NONE, XCB_BUTTON_INDEX_1,
        XCB_MOD_MASK_ANY);
    const QPoint first = placeOfPointer(connection);
    QDeadlineTimer end(interval);
    while (const auto event = connection.nextEvent(end, stopped.descriptor())) {
        const auto& click = reinterpret_cast<const xcb_button_press_event_t&>(*event);
        const bool isPress = (event->response_type & 0x7F) == XCB_BUTTON_PRESS;
        if (isPress && (QPoint(click.root_x, click.root_y) - first).manhattanLength() > distance) {
            xcb_allow_events(connection, XCB_ALLOW_REPLAY_POINTER, XCB_CURRENT_TIME);
            placeOfPointer(connection); // else we might hang up before the server has heard it
            return;
        }
        xcb_allow_events(connection, XCB_ALLOW_ASYNC_POINTER, XCB_CURRENT_TIME);
        end = isPress ? QDeadlineTimer(QDeadlineTimer::Forever) : QDeadlineTimer(interval); // its release counts, too
    }
}

}

bool Pointer::isPressed()
{
    if (secondClicks > 0)
        return false;
    constexpr int anyButton = XCB_BUTTON_MASK_1 | XCB_BUTTON_MASK_2 | XCB_BUTTON_MASK_3;
    try {
        const X11::KeptConnection connection;
        const auto pointer =
            connection->reply(xcb_query_pointer_reply, xcb_query_pointer(*connection, connection->root()));
        return pointer && (pointer->mask & anyButton) != 0;
    } catch (const Error<DesktopError>&) {
        return false;
    }
}

std::function<void(std::stop_token)> Pointer::droppingOfSecondClick(std::chrono::milliseconds interval, int distance)
{
    ++secondClicks;
    std::shared_ptr<void> awaited(nullptr, [](void*) { --secondClicks; }); // also where nobody runs it
    return [=](const std::stop_token& stop) mutable {
        try {
            holdSecondClick(interval, distance, stop);
        } catch (const Error<DesktopError>&) { // then nobody clicks
        }
        awaited.reset();
    };
}

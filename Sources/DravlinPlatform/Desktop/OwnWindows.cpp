#include "Desktop/OwnWindows.h"

#include "X11/KeptConnection.h"
#include "X11/QtRequests.h"

#include <QEvent>
#include <QGuiApplication>
#include <QKeyEvent>
#include <QScopeGuard>
#include <QWindow>

namespace {

constexpr quint32 onBehalfOfTheUser = 2;

void restack(
    const ApplicationWindow& window, quint32 place, const ApplicationWindow& other, X11::Connection& connection)
{
    // Openbox crashes where the other one has closed. It can't close while the X server listens to us alone.
    xcb_grab_server(connection);
    const auto listenToAll = qScopeGuard([&] {
        xcb_ungrab_server(connection);
        xcb_flush(connection);
    });
    const auto found =
        connection.reply(xcb_get_window_attributes_reply, xcb_get_window_attributes(connection, other.id));
    if (found && found->map_state == XCB_MAP_STATE_VIEWABLE)
        connection.askWindowManager(window.id, "_NET_RESTACK_WINDOW", {onBehalfOfTheUser, other.id, place});
}

// Takes back what Qt has written there, on its connection.
void forgetPlace(xcb_window_t window, xcb_connection_t* connection)
{
    constexpr quint32 byUser = 1, byProgram = 4, length = 18;
    const auto request =
        xcb_get_property(connection, false, window, XCB_ATOM_WM_NORMAL_HINTS, XCB_ATOM_WM_SIZE_HINTS, 0, length);
    const X11::Owned<xcb_get_property_reply_t> hints(xcb_get_property_reply(connection, request, nullptr));
    if (!hints || hints->value_len != length)
        return;
    auto* const values = static_cast<quint32*>(xcb_get_property_value(hints.get()));
    values[0] &= ~(byUser | byProgram);
    xcb_change_property(connection, XCB_PROP_MODE_REPLACE, window, XCB_ATOM_WM_NORMAL_HINTS, XCB_ATOM_WM_SIZE_HINTS, 32,
        length, values);
}

// So that the window manager takes it for a new one. Qt hears of it as of a window that was covered for a moment.
void showAnew(const ApplicationWindow& window, QPoint corner)
{
    const auto* const x11 = qGuiApp->nativeInterface<QNativeInterface::QX11Application>();
    if (!x11 || !x11->connection() || !ApplicationWindows::countsAsShown(window)
        || ApplicationWindows::withKeyboard() == window.id)
        return;
    xcb_unmap_window(x11->connection(), window.id);
    moveOnce(window, corner); // dwm keeps those of other workspaces beside the screen
    xcb_map_window(x11->connection(), window.id);
    xcb_flush(x11->connection());
}

}

void keepInFrontOf(const ApplicationWindow& owner, const ApplicationWindow& window)
{
    const X11::KeptConnection connection;
    xcb_change_property(
        *connection, XCB_PROP_MODE_REPLACE, window.id, XCB_ATOM_WM_TRANSIENT_FOR, XCB_ATOM_WINDOW, 32, 1, &owner.id);
    // Xfce's window manager knows only the older way to ask for this.
    xcb_configure_request_event_t place = {};
    place.response_type = XCB_CONFIGURE_REQUEST;
    place.window = window.id;
    place.value_mask = XCB_CONFIG_WINDOW_SIBLING | XCB_CONFIG_WINDOW_STACK_MODE;
    place.sibling = owner.id;
    place.stack_mode = XCB_STACK_MODE_ABOVE;
    connection->send(place, connection->root(), X11::Connection::toWindowManager);
    restack(window, XCB_STACK_MODE_ABOVE, owner, *connection);
}

void putBehind(const ApplicationWindow& front, const ApplicationWindow& window)
{
    X11::waitForQt(); // what it has asked for comes first
    const X11::KeptConnection connection;
    restack(window, XCB_STACK_MODE_BELOW, front, *connection);
}

void standAlone(const ApplicationWindow& window)
{
    const auto* const x11 = qGuiApp->nativeInterface<QNativeInterface::QX11Application>();
    if (!x11 || !x11->connection()) // there is no display
        return;
    constexpr quint32 namesInput = 1, namesGroup = 64;
    const quint32 hints[] = {namesInput | namesGroup, true, 0, 0, 0, 0, 0, 0, window.id};
    // Through Qt's connection, it comes after what Qt has written there, and before Qt shows the window.
    xcb_change_property(x11->connection(), XCB_PROP_MODE_REPLACE, window.id, XCB_ATOM_WM_HINTS, XCB_ATOM_WM_HINTS, 32,
        quint32(std::size(hints)), hints);
    xcb_delete_property(x11->connection(), window.id, XCB_ATOM_WM_TRANSIENT_FOR);
}

void showUnplaced(QWindow& window, const std::function<void()>& show)
{
    struct : QObject {
        xcb_connection_t* server = nullptr;
        bool isHeld = false;

        // Comes right before Qt writes a place and shows the window. From then on the X server listens to Qt alone, and
        // the window manager reads what stands there in the end.
        bool eventFilter(QObject*, QEvent* event) override
        {
            if (event->type() == QEvent::Show && !std::exchange(isHeld, true))
                xcb_grab_server(server);
            return false;
        }
    } holder;
    if (const auto* const x11 = qGuiApp->nativeInterface<QNativeInterface::QX11Application>())
        holder.server = x11->connection();
    if (holder.server)
        window.installEventFilter(&holder);
    show();
    if (!holder.isHeld)
        return;
    forgetPlace(xcb_window_t(window.winId()), holder.server);
    xcb_ungrab_server(holder.server);
    xcb_flush(holder.server);
}

void moveOnce(const ApplicationWindow& window, QPoint corner)
{
    const auto* const x11 = qGuiApp->nativeInterface<QNativeInterface::QX11Application>();
    if (!x11 || !x11->connection())
        return;
    const qint32 place[] = {corner.x(), corner.y()};
    xcb_configure_window(x11->connection(), window.id, XCB_CONFIG_WINDOW_X | XCB_CONFIG_WINDOW_Y, place);
}

void bringHere(const ApplicationWindow& window, QPoint corner)
{
    if (ApplicationWindows::isKeyboardForNewOnes())
        return showAnew(window, corner);
    const X11::KeptConnection connection;
    if (ApplicationWindows::isOnAnotherWorkspace(window)) {
        const auto here = connection->number(connection->root(), "_NET_CURRENT_DESKTOP");
        connection->askWindowManager(window.id, "_NET_WM_DESKTOP", {here.value_or(0), onBehalfOfTheUser});
    }
}

void pressAnew(const ApplicationWindow& window, const QKeyEvent& key)
{
    const auto* const x11 = qGuiApp->nativeInterface<QNativeInterface::QX11Application>();
    if (!x11 || !x11->connection())
        return;
    xcb_key_press_event_t press = {};
    press.response_type = XCB_KEY_PRESS;
    press.detail = xcb_keycode_t(key.nativeScanCode());
    press.state = quint16(key.nativeModifiers());
    press.time = xcb_timestamp_t(key.timestamp());
    press.event = window.id;
    press.same_screen = true;
    xcb_send_event(x11->connection(), false, window.id, XCB_EVENT_MASK_NO_EVENT, reinterpret_cast<const char*>(&press));
    xcb_flush(x11->connection());
}

void showBesideApplications(const ApplicationWindow& window)
{
    constexpr quint32 add = 1, onAllDesktops = 0xFFFFFFFF;
    const X11::KeptConnection connection;
    connection->askWindowManager(window.id, "_NET_WM_DESKTOP", {onAllDesktops, onBehalfOfTheUser});
    connection->askWindowManager(
        window.id, "_NET_WM_STATE", {add, connection->atom("_NET_WM_STATE_SKIP_TASKBAR"), 0, 1});
}

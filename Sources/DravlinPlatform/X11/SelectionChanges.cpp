#include "X11/SelectionChanges.h"

#include <algorithm>
#include <poll.h>
#include <sys/eventfd.h>

using namespace X11;

namespace {

const QByteArray windowList = "_NET_CLIENT_LIST";

}

SelectionChanges::SelectionChanges() : m_news(::eventfd(0, EFD_CLOEXEC | EFD_NONBLOCK))
{
    const auto* extension = xcb_get_extension_data(m_connection, &xcb_xfixes_id);
    if (!extension || !extension->present)
        throw Error(DesktopError::notReachable);
    m_changeEvent = quint8(extension->first_event + XCB_XFIXES_SELECTION_NOTIFY);
    m_connection.reply(xcb_xfixes_query_version_reply,
        xcb_xfixes_query_version(m_connection, XCB_XFIXES_MAJOR_VERSION, XCB_XFIXES_MINOR_VERSION));
    xcb_xfixes_select_selection_input(m_connection, m_connection.root(), m_connection.atom("CLIPBOARD"),
        XCB_XFIXES_SELECTION_EVENT_MASK_SET_SELECTION_OWNER | XCB_XFIXES_SELECTION_EVENT_MASK_SELECTION_WINDOW_DESTROY
            | XCB_XFIXES_SELECTION_EVENT_MASK_SELECTION_CLIENT_CLOSE);
    m_connection.atom(windowList); // known from now on, or whoever waits for a change could fail
    count(); // or the server would hear of it too late for the first change
}

qint64 SelectionChanges::count()
{
    const std::lock_guard lock(m_mutex);
    // After any round trip, the events of all earlier changes are here.
    if (!m_connection.reply(xcb_get_input_focus_reply, xcb_get_input_focus(m_connection)))
        throw Error(DesktopError::notReachable);
    takeEvents();
    return m_count;
}

void SelectionChanges::await(qint64 from, std::stop_token stop)
{
    const std::stop_callback tellOfStop(stop, [this] { ::eventfd_write(m_news.get(), 1); });
    pollfd watched[] = {{xcb_get_file_descriptor(m_connection), POLLIN, 0}, {m_news.get(), POLLIN, 0}};
    while (true) {
        eventfd_t news = 0;
        ::eventfd_read(m_news.get(), &news); // before looking, or what comes meanwhile would be missed
        {
            const std::lock_guard lock(m_mutex);
            takeEvents();
            if (m_count != from || stop.stop_requested() || xcb_connection_has_error(m_connection))
                return;
        }
        ::poll(watched, std::size(watched), -1);
    }
}

void SelectionChanges::takeEvents()
{
    while (const Owned<xcb_generic_event_t> event{xcb_poll_for_event(m_connection)}) {
        if ((event->response_type & 0x7F) == m_changeEvent)
            note(reinterpret_cast<const xcb_xfixes_selection_notify_event_t&>(*event));
    }
}

void SelectionChanges::note(const xcb_xfixes_selection_notify_event_t& change)
{
    constexpr xcb_timestamp_t atOnce = 500; // in milliseconds, on a busy machine
    ++m_count;
    ::eventfd_write(m_news.get(), 1);
    const bool isAtOnce = change.timestamp - std::exchange(m_lastTime, change.timestamp) < atOnce;
    const bool wasFree = std::exchange(m_isFree, change.owner == XCB_WINDOW_NONE);
    if (m_isFree)
        return;
    const quint32 client = m_connection.client(change.owner);
    const bool isSame = client == m_handover.client && !wasFree; // or its number may have gone to another program
    const bool isAfterEnd = wasFree && isAtOnce;
    const bool hadWindows = (isSame && m_handover.hadWindows) || hasWindows(m_connection, client);
    m_handover = {m_count, client, m_since, isAtOnce, isAfterEnd, isSame, hadWindows};
    if (!isSame && !isAfterEnd) // else it may have taken the former copy, which another program takes from it at once
        m_since = m_count;
}

SelectionChanges::Handover SelectionChanges::lastHandover()
{
    count();
    const std::lock_guard lock(m_mutex);
    return m_handover;
}

bool SelectionChanges::hasWindows(Connection& connection, quint32 client)
{
    const auto isOpen = [&](xcb_window_t window) { // the window manager may go on naming one that has just closed
        return connection.reply(xcb_get_window_attributes_reply, xcb_get_window_attributes(connection, window));
    };
    return std::ranges::any_of(connection.numbers(connection.root(), windowList),
        [&](xcb_window_t window) { return connection.client(window) == client && isOpen(window); });
}

#include "X11/SelectionChanges.h"

using namespace X11;

SelectionChanges::SelectionChanges()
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
}

qint64 SelectionChanges::count()
{
    const std::lock_guard lock(m_mutex);
    // After any round trip, the events of all earlier changes are here.
    if (!m_connection.reply(xcb_get_input_focus_reply, xcb_get_input_focus(m_connection)))
        throw Error(DesktopError::notReachable);
    while (const Owned<xcb_generic_event_t> event{xcb_poll_for_event(m_connection)}) {
        if ((event->response_type & 0x7F) == m_changeEvent)
            note(reinterpret_cast<const xcb_xfixes_selection_notify_event_t&>(*event));
    }
    return m_count;
}

void SelectionChanges::note(const xcb_xfixes_selection_notify_event_t& change)
{
    constexpr xcb_timestamp_t atOnce = 2000; // in milliseconds, on a busy machine
    ++m_count;
    m_isInherited = m_freeSince && change.owner != XCB_WINDOW_NONE && change.timestamp - *m_freeSince < atOnce;
    m_freeSince = change.owner == XCB_WINDOW_NONE ? std::optional(change.timestamp) : std::nullopt;
}

bool SelectionChanges::isInherited()
{
    count();
    const std::lock_guard lock(m_mutex);
    return m_isInherited;
}

#include "X11/Connection.h"

#include <poll.h>

using namespace X11;

Connection::Connection()
{
    int screenNumber = 0;
    m_connection = xcb_connect(nullptr, &screenNumber);
    if (xcb_connection_has_error(m_connection)) {
        xcb_disconnect(m_connection);
        throw Error(DesktopError::notReachable);
    }
    auto screens = xcb_setup_roots_iterator(xcb_get_setup(m_connection));
    for (; screenNumber > 0 && screens.rem > 1; --screenNumber)
        xcb_screen_next(&screens);
    m_screen = screens.data;
}

Owned<xcb_generic_event_t> Connection::nextEvent(const QDeadlineTimer& deadline, int orUntilReadable) const
{
    // First, since sending also takes in what has arrived, and no poll would tell of that.
    xcb_flush(m_connection);
    while (!deadline.hasExpired()) {
        if (Owned<xcb_generic_event_t> event{xcb_poll_for_event(m_connection)})
            return event;
        if (xcb_connection_has_error(m_connection))
            throw Error(DesktopError::notReachable);
        pollfd watched[] = {{xcb_get_file_descriptor(m_connection), POLLIN, 0}, {orUntilReadable, POLLIN, 0}};
        ::poll(watched, std::size(watched), int(deadline.remainingTime()));
        if (watched[1].revents != 0)
            return nullptr;
    }
    return nullptr;
}

xcb_atom_t Connection::atom(const QByteArray& name)
{
    xcb_atom_t& known = m_atoms[name];
    if (known == XCB_ATOM_NONE) {
        const auto found =
            reply(xcb_intern_atom_reply, xcb_intern_atom(m_connection, false, quint16(name.size()), name.constData()));
        if (!found)
            throw Error(DesktopError::notReachable);
        known = found->atom;
    }
    return known;
}

QList<QByteArray> Connection::atomNames(const QList<xcb_atom_t>& atoms) const
{
    QList<xcb_get_atom_name_cookie_t> cookies; // all asked before the first answer: one round trip
    for (const xcb_atom_t atom : atoms)
        cookies.append(xcb_get_atom_name(m_connection, atom));
    QList<QByteArray> names;
    for (const auto cookie : cookies) {
        if (const auto name = reply(xcb_get_atom_name_reply, cookie))
            names.append(QByteArray(xcb_get_atom_name_name(name.get()), xcb_get_atom_name_name_length(name.get())));
    }
    return names;
}

QByteArray Connection::property(xcb_window_t window, const QByteArray& name, xcb_atom_t type)
{
    constexpr quint32 longestInWords = 16 * 1024;
    const auto found = reply(
        xcb_get_property_reply, xcb_get_property(m_connection, false, window, atom(name), type, 0, longestInWords));
    if (!found)
        return {};
    return {static_cast<const char*>(xcb_get_property_value(found.get())), xcb_get_property_value_length(found.get())};
}

std::optional<quint32> Connection::number(xcb_window_t window, const QByteArray& name)
{
    const QList<quint32> found = numbers(window, name);
    return found.isEmpty() ? std::nullopt : std::optional(found.first());
}

QList<quint32> Connection::numbers(xcb_window_t window, const QByteArray& name)
{
    const QByteArray bytes = property(window, name);
    QList<quint32> found(bytes.size() / qsizetype(sizeof(quint32)));
    std::copy_n(bytes.constData(), found.size() * qsizetype(sizeof(quint32)), reinterpret_cast<char*>(found.data()));
    return found;
}

void Connection::askWindowManager(xcb_window_t window, const QByteArray& message, const std::array<quint32, 5>& data)
{
    xcb_client_message_event_t event = {};
    event.response_type = XCB_CLIENT_MESSAGE;
    event.format = 32;
    event.window = window;
    event.type = atom(message);
    std::copy(data.begin(), data.end(), event.data.data32);
    send(event, root(), toWindowManager);
    reply(xcb_get_input_focus_reply, xcb_get_input_focus(m_connection)); // sent before we hang up
}

xcb_window_t Connection::selectionOwner(const QByteArray& selection)
{
    const auto found = reply(xcb_get_selection_owner_reply, xcb_get_selection_owner(m_connection, atom(selection)));
    if (!found)
        throw Error(DesktopError::notReachable);
    return found->owner;
}

bool Connection::isOfWindowManager(xcb_window_t window)
{
    const auto manager = number(root(), "_NET_SUPPORTING_WM_CHECK");
    return manager && client(*manager) == client(window);
}

bool Connection::isOfClipboardManager(xcb_window_t window)
{
    const xcb_window_t manager = selectionOwner("CLIPBOARD_MANAGER");
    return manager != XCB_WINDOW_NONE && client(manager) == client(window);
}

xcb_window_t Connection::createHiddenWindow(quint32 eventMask) const
{
    const xcb_window_t window = xcb_generate_id(m_connection);
    xcb_create_window(m_connection, XCB_COPY_FROM_PARENT, window, root(), 0, 0, 1, 1, 0, XCB_WINDOW_CLASS_INPUT_ONLY,
        XCB_COPY_FROM_PARENT, XCB_CW_EVENT_MASK, &eventMask);
    return window;
}

#include "X11/SelectionOwner.h"

#include <QCoreApplication>

#include <atomic>

using namespace X11;

namespace {

constexpr qsizetype largestPiece = 256 * 1024;

std::atomic<qint64> reads = 0;

}

SelectionOwner::SelectionOwner(const QByteArray& selection)
    : m_selection(selection), m_window(m_connection.createHiddenWindow(XCB_EVENT_MASK_PROPERTY_CHANGE)),
      m_wakeUp(m_connection.atom("DRAVLIN_WAKE_UP")), m_thread([this] { serve(); })
{
}

SelectionOwner::~SelectionOwner()
{
    {
        const std::lock_guard lock(m_mutex);
        m_isEnding = true;
    }
    wakeUp();
    m_thread.join();
}

// Changing a property of ours brings an event, and with it the server's present time.
void SelectionOwner::wakeUp()
{
    xcb_change_property(m_connection, XCB_PROP_MODE_APPEND, m_window, m_wakeUp, XCB_ATOM_INTEGER, 32, 0, nullptr);
    xcb_flush(m_connection);
}

void SelectionOwner::offer(const Formats& formats)
{
    const std::lock_guard oneOffer(m_oneOffer);
    std::future<void> answer;
    {
        const std::lock_guard lock(m_mutex);
        if (xcb_connection_has_error(m_connection))
            throw Error(DesktopError::notReachable);
        m_next = formats;
        answer = m_nextAnswer.emplace().get_future();
    }
    wakeUp();
    answer.get();
}

void SelectionOwner::waitUntilLost()
{
    std::unique_lock lock(m_mutex);
    m_ownershipChanged.wait(lock, [this] { return !m_isOwner; });
}

qint64 SelectionOwner::readCount() { return reads; }

void SelectionOwner::serve()
{
    try {
        introduce();
        while (const auto event = m_connection.nextEvent(m_end))
            handle(*event);
    } catch (const Error<DesktopError>&) { // the X server went away, and our contents with it
    }
    const std::lock_guard lock(m_mutex);
    m_isOwner = false;
    m_ownershipChanged.notify_all();
    if (m_nextAnswer)
        m_nextAnswer->set_exception(std::make_exception_ptr(Error(DesktopError::notReachable)));
}

// As our other windows do: nothing else tells that this one is Dravlin's.
void SelectionOwner::introduce()
{
    const QByteArray name = QCoreApplication::applicationName().toUtf8();
    write(m_window, XCB_ATOM_WM_CLASS, XCB_ATOM_STRING, name + '\0' + name + '\0');
    write(m_window, m_connection.atom("_NET_WM_PID"), XCB_ATOM_CARDINAL,
        QList<quint32>{quint32(QCoreApplication::applicationPid())});
}

void SelectionOwner::handle(const xcb_generic_event_t& event)
{
    switch (event.response_type & 0x7F) {
    case XCB_PROPERTY_NOTIFY: {
        const auto& change = reinterpret_cast<const xcb_property_notify_event_t&>(event);
        if (change.window != m_window)
            continueTransfer(change);
        else if (change.atom == m_wakeUp)
            takeOwnership(change.time);
        break;
    }
    case XCB_SELECTION_REQUEST:
        answer(reinterpret_cast<const xcb_selection_request_event_t&>(event));
        break;
    case XCB_SELECTION_CLEAR: {
        if (m_connection.selectionOwner(m_selection) == m_window) // we have taken it back since
            break;
        const std::lock_guard lock(m_mutex);
        m_formats.clear();
        m_isOwner = false;
        m_ownershipChanged.notify_all();
        break;
    }
    case XCB_SELECTION_NOTIFY: // the clipboard manager has everything
        if (!m_end.isForever())
            m_end = QDeadlineTimer(0);
        break;
    case XCB_DESTROY_NOTIFY: {
        const auto gone = reinterpret_cast<const xcb_destroy_notify_event_t&>(event).window;
        m_transfers.removeIf([&](const Transfer& transfer) { return transfer.requestor == gone; });
        break;
    }
    }
}

void SelectionOwner::takeOwnership(xcb_timestamp_t now)
{
    const std::lock_guard lock(m_mutex);
    if (m_nextAnswer) {
        xcb_set_selection_owner(m_connection, m_window, m_connection.atom(m_selection), now);
        if (m_connection.selectionOwner(m_selection) == m_window) {
            m_formats.clear();
            for (auto format = m_next.begin(); format != m_next.end(); ++format)
                m_formats.insert(m_connection.atom(format.key()), format.value());
            m_ownedSince = now;
            m_isOwner = true;
            m_nextAnswer->set_value();
        } else {
            m_nextAnswer->set_exception(std::make_exception_ptr(Error(DesktopError::refused)));
        }
        m_nextAnswer.reset();
        m_next.clear();
    }
    if (m_isEnding)
        leaveToManager();
}

void SelectionOwner::leaveToManager()
{
    constexpr std::chrono::seconds patience{2};
    const QByteArray manager = "CLIPBOARD_MANAGER";
    if (!m_isOwner || m_selection != "CLIPBOARD" || m_connection.selectionOwner(manager) == XCB_WINDOW_NONE) {
        m_end = QDeadlineTimer(0);
        return;
    }
    m_end = QDeadlineTimer(patience); // it now asks for each format
    xcb_convert_selection(m_connection, m_window, m_connection.atom(manager), m_connection.atom("SAVE_TARGETS"),
        m_connection.atom("DRAVLIN_SAVED"), m_ownedSince);
}

void SelectionOwner::answer(const xcb_selection_request_event_t& request)
{
    xcb_selection_notify_event_t notice = {};
    notice.response_type = XCB_SELECTION_NOTIFY;
    notice.time = request.time;
    notice.requestor = request.requestor;
    notice.selection = request.selection;
    notice.target = request.target;
    const xcb_atom_t property = request.property == XCB_ATOM_NONE ? request.target : request.property;
    const bool isList = request.target == m_connection.atom("MULTIPLE");
    if (isList ? deliverEach(request.requestor, property) : deliver(request.requestor, request.target, property))
        notice.property = property;
    m_connection.send(notice, request.requestor);
}

bool SelectionOwner::deliver(xcb_window_t requestor, xcb_atom_t target, xcb_atom_t property)
{
    // Whoever asks anew has given up on what was under way.
    m_transfers.removeIf(
        [&](const Transfer& transfer) { return transfer.requestor == requestor && transfer.property == property; });

    const xcb_atom_t targets = m_connection.atom("TARGETS");
    const xcb_atom_t multiple = m_connection.atom("MULTIPLE");
    const xcb_atom_t timestamp = m_connection.atom("TIMESTAMP");
    if (target == targets) {
        write(requestor, property, XCB_ATOM_ATOM, QList<quint32>{targets, multiple, timestamp} + m_formats.keys());
        return true;
    }
    if (target == timestamp) {
        write(requestor, property, XCB_ATOM_INTEGER, QList<quint32>{m_ownedSince});
        return true;
    }

    const auto format = m_formats.constFind(target);
    if (format == m_formats.constEnd())
        return false;
    ++reads;
    if (format->size() <= largestPiece) {
        write(requestor, property, target, *format);
        return true;
    }
    const quint32 watched = XCB_EVENT_MASK_PROPERTY_CHANGE | XCB_EVENT_MASK_STRUCTURE_NOTIFY;
    xcb_change_window_attributes(m_connection, requestor, XCB_CW_EVENT_MASK, &watched);
    m_transfers.append({requestor, property, target, *format});
    write(requestor, property, m_connection.atom("INCR"), QList<quint32>{quint32(format->size())});
    return true;
}

// The list names pairs of a format and the property to put it into.
bool SelectionOwner::deliverEach(xcb_window_t requestor, xcb_atom_t list)
{
    constexpr quint32 mostWords = 1024;
    const auto found = m_connection.reply(
        xcb_get_property_reply, xcb_get_property(m_connection, false, requestor, list, XCB_ATOM_ANY, 0, mostWords));
    if (!found || found->format != 32)
        return false;
    const auto* words = static_cast<const quint32*>(xcb_get_property_value(found.get()));
    QList<quint32> pairs(words, words + found->value_len);
    for (qsizetype index = 0; index + 1 < pairs.size(); index += 2) {
        if (!deliver(requestor, pairs[index], pairs[index + 1]))
            pairs[index + 1] = XCB_ATOM_NONE;
    }
    write(requestor, list, m_connection.atom("ATOM_PAIR"), pairs);
    return true;
}

// The receiver deletes each piece when it has it. An empty one is the last.
void SelectionOwner::continueTransfer(const xcb_property_notify_event_t& event)
{
    const auto transfer = std::find_if(m_transfers.begin(), m_transfers.end(),
        [&](const Transfer& running) { return running.requestor == event.window && running.property == event.atom; });
    if (event.state != XCB_PROPERTY_DELETE || transfer == m_transfers.end())
        return;
    const QByteArray piece = transfer->rest.left(largestPiece);
    write(transfer->requestor, transfer->property, transfer->target, piece);
    transfer->rest.remove(0, piece.size());
    if (piece.isEmpty())
        m_transfers.erase(transfer);
}

void SelectionOwner::write(xcb_window_t window, xcb_atom_t property, xcb_atom_t type, const QByteArray& bytes)
{
    xcb_change_property(
        m_connection, XCB_PROP_MODE_REPLACE, window, property, type, 8, quint32(bytes.size()), bytes.constData());
}

void SelectionOwner::write(xcb_window_t window, xcb_atom_t property, xcb_atom_t type, const QList<quint32>& numbers)
{
    xcb_change_property(
        m_connection, XCB_PROP_MODE_REPLACE, window, property, type, 32, quint32(numbers.size()), numbers.constData());
}

#include "Pasteboard/SelectionTransfer.h"

#include <list>
#include <mutex>
#include <poll.h>

using namespace X11;

namespace {

constexpr quint8 withoutSentFlag = 0x7F;

// One that we no longer wait for. Its window stays until it has come: many programs end when they answer a window that
// has gone, and X11 gives the number of a closed one to the next, which would take the answer for its own.
struct LateAnswer {
    Connection connection;
    quint8 eventType;

    bool isOver() const
    {
        while (const Owned<xcb_generic_event_t> event{xcb_poll_for_event(connection)}) {
            const auto type = event->response_type & withoutSentFlag;
            if (type == eventType || type == XCB_DESTROY_NOTIFY)
                return true;
        }
        return xcb_connection_has_error(connection) != 0;
    }
};

std::mutex lateAnswersLock;
std::list<LateAnswer> lateAnswers;

}

SelectionTransfer::SelectionTransfer(
    const QByteArray& selection, std::chrono::milliseconds patience, const std::stop_token& stop)
    : CopyingProgram(patience), m_selection(m_connection.atom(selection)),
      m_property(m_connection.atom("DRAVLIN_TRANSFER")),
      m_window(m_connection.createHiddenWindow(XCB_EVENT_MASK_PROPERTY_CHANGE)),
      m_owner(m_connection.selectionOwner(selection)), m_stop(stop)
{
    const quint32 watched = XCB_EVENT_MASK_STRUCTURE_NOTIFY;
    xcb_change_window_attributes(m_connection, m_owner, XCB_CW_EVENT_MASK, &watched);
}

SelectionTransfer::~SelectionTransfer()
{
    constexpr std::size_t most = 64; // a server has room for 256 programs
    const std::lock_guard lock(lateAnswersLock);
    lateAnswers.remove_if([](const LateAnswer& answer) { return answer.isOver(); });
    if (m_awaitedEvent)
        lateAnswers.push_back({std::move(m_connection), *m_awaitedEvent});
    if (lateAnswers.size() > most)
        lateAnswers.pop_front();
}

QList<QByteArray> SelectionTransfer::targets()
{
    constexpr qint64 mostTargets = 4096;
    const QByteArray bytes = read("TARGETS", mostTargets * qint64(sizeof(xcb_atom_t))).value_or(QByteArray());
    QList<xcb_atom_t> atoms(bytes.size() / qsizetype(sizeof(xcb_atom_t)));
    if (!atoms.isEmpty())
        std::memcpy(atoms.data(), bytes.constData(), std::size_t(atoms.size()) * sizeof(xcb_atom_t));
    return m_connection.atomNames(atoms);
}

// The clipboard manager names at once all that a program leaves to it, and refuses what it has yet to get.
std::optional<QByteArray> SelectionTransfer::read(const QByteArray& target, qint64 maximumBytes)
{
    constexpr int pause = 100; // in milliseconds
    pollfd stop{m_stop.descriptor(), POLLIN, 0};
    const xcb_atom_t targetAtom = m_connection.atom(target);
    auto data = ask(targetAtom, maximumBytes);
    while (!data && m_connection.isOfClipboardManager(m_owner) && deadline().remainingTime() > pause
        && ::poll(&stop, 1, pause) == 0)
        data = ask(targetAtom, maximumBytes);
    return data ? std::optional(data->within(maximumBytes)) : std::nullopt;
}

std::optional<QByteArray> SelectionTransfer::readIfOffered(const QByteArray& target, qint64 maximumBytes)
{
    const xcb_atom_t targetAtom = m_connection.atom(target);
    const auto data = ask(targetAtom, maximumBytes); // once, as nobody may ever give it
    return data && data->type == targetAtom ? std::optional(data->within(maximumBytes)) : std::nullopt;
}

qint64 SelectionTransfer::lengthOfText(const QList<QByteArray>& targets)
{
    if (targets.isEmpty())
        return 0; // like the empty text by which some programs clear their password: nothing of that is handed on
    for (const char* const target : {"text/plain;charset=utf-8", "UTF8_STRING"}) { // GNOME keeps the first
        if (targets.contains(target))
            return ask(m_connection.atom(target), 0).value_or(Chunk()).size;
    }
    return -1;
}

std::optional<SelectionTransfer::Chunk> SelectionTransfer::ask(xcb_atom_t target, qint64 maximumBytes)
{
    if (m_owner == XCB_WINDOW_NONE)
        return std::nullopt;
    xcb_delete_property(m_connection, m_window, m_property);
    xcb_convert_selection(m_connection, m_window, m_selection, target, m_property, XCB_CURRENT_TIME);
    const auto answer = waitFor<xcb_selection_notify_event_t>(
        XCB_SELECTION_NOTIFY, [&](const auto& event) { return event.target == target; });
    if (answer.property == XCB_ATOM_NONE)
        return std::nullopt;

    Chunk whole = takeProperty(maximumBytes);
    if (whole.type == m_connection.atom("INCR"))
        whole = takePieces(maximumBytes);
    return whole;
}

QByteArray SelectionTransfer::Chunk::within(qint64 maximumBytes) const
{
    if (size > maximumBytes)
        throw Error(DesktopError::tooLarge);
    return bytes;
}

// Large contents come in pieces, each when we have taken the one before. An empty one is the last. What is too large is
// still taken to its end, unread: an owner that is left in the middle may never answer the user's own paste again, and
// its next piece would pass for the next format.
SelectionTransfer::Chunk SelectionTransfer::takePieces(qint64 maximumBytes)
{
    Chunk all;
    while (true) {
        waitFor<xcb_property_notify_event_t>(XCB_PROPERTY_NOTIFY,
            [&](const auto& event) { return event.atom == m_property && event.state == XCB_PROPERTY_NEW_VALUE; });
        const Chunk piece = takeProperty(maximumBytes - all.size);
        if (piece.size == 0)
            return all;
        all.type = piece.type;
        all.size += piece.size;
        all.bytes += piece.bytes;
    }
}

SelectionTransfer::Chunk SelectionTransfer::takeProperty(qint64 maximumBytes)
{
    const auto fetch = [&](bool andDelete, quint32 words) {
        auto found = m_connection.reply(xcb_get_property_reply,
            xcb_get_property(m_connection, andDelete, m_window, m_property, XCB_ATOM_ANY, 0, words));
        if (!found)
            throw Error(DesktopError::notReachable);
        return found;
    };
    const auto head = fetch(false, 0);
    const quint32 size = head->bytes_after; // the server knows it, whatever the owner says
    if (size > maximumBytes) {
        xcb_delete_property(m_connection, m_window, m_property);
        xcb_flush(m_connection);
        return {head->type, size, {}};
    }
    const auto content = fetch(true, size / 4 + 1);
    const QByteArray bytes(
        static_cast<const char*>(xcb_get_property_value(content.get())), xcb_get_property_value_length(content.get()));
    return {content->type, bytes.size(), bytes};
}

template <typename Event, typename Wanted>
Event SelectionTransfer::waitFor(quint8 eventType, Wanted isWanted)
{
    m_awaitedEvent = eventType;
    while (const auto event = m_connection.nextEvent(deadline(), m_stop.descriptor())) {
        const auto type = event->response_type & withoutSentFlag;
        const auto& found = reinterpret_cast<const Event&>(*event);
        if (type == eventType && isWanted(found)) {
            m_awaitedEvent.reset();
            return found;
        }
        if (type == XCB_DESTROY_NOTIFY) {
            m_awaitedEvent.reset();
            break;
        }
    }
    m_owner = XCB_WINDOW_NONE; // what hung once would hang again
    throw Error(DesktopError::noAnswer);
}

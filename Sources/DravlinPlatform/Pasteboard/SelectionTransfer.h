#pragma once

#include "Pasteboard/CopiedFormats.h"
#include "Pasteboard/PolledStop.h"
#include "X11/Connection.h"

namespace X11 {

// A conversation with the program that owns a selection, the clipboard for instance. It has a connection of its own:
// whatever the owner still sends after we gave up is no part of the next one.
class SelectionTransfer final : public CopyingProgram {
public:
    SelectionTransfer(
        const QByteArray& selection, std::chrono::milliseconds patience, const std::stop_token& stop = {});
    ~SelectionTransfer() override;

    xcb_window_t owner() const { return m_owner; }
    Connection& connection() { return m_connection; }

    QList<QByteArray> targets() override;
    std::optional<QByteArray> read(const QByteArray& target, qint64 maximumBytes) override;
    // Without knowing whether it is offered: some programs give what they have, whatever they are asked for.
    std::optional<QByteArray> readIfOffered(const QByteArray& target, qint64 maximumBytes);
    // In bytes, none of which is read. Negative where there is no text among the targets.
    qint64 lengthOfText(const QList<QByteArray>& targets);

private:
    struct Chunk {
        xcb_atom_t type = XCB_ATOM_NONE; // as the owner calls it
        qint64 size = 0;
        QByteArray bytes; // short of the size where that is too large

        QByteArray within(qint64 maximumBytes) const; // throws tooLarge
    };
    std::optional<Chunk> ask(xcb_atom_t target, qint64 maximumBytes);

    Chunk takePieces(qint64 maximumBytes);
    Chunk takeProperty(qint64 maximumBytes);
    template <typename Event, typename Wanted>
    Event waitFor(quint8 eventType, Wanted isWanted);

    Connection m_connection;
    const xcb_atom_t m_selection;
    const xcb_atom_t m_property;
    const xcb_window_t m_window;
    xcb_window_t m_owner;
    std::optional<quint8> m_awaitedEvent; // from the owner
    const PolledStop m_stop;
};

}

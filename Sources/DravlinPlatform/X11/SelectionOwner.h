#pragma once

#include "X11/Connection.h"

#include <condition_variable>
#include <future>
#include <mutex>
#include <thread>

namespace X11 {

// Holds what Dravlin has put on the clipboard, or on another selection, and gives it to every program that asks, until
// another program takes over. It answers from a thread of its own: nobody's paste waits for a busy window of ours.
class SelectionOwner {
public:
    using Formats = QHash<QByteArray, QByteArray>; // contents by what other programs call their format

    explicit SelectionOwner(const QByteArray& selection = "CLIPBOARD");
    // Leaves the contents to the desktop's clipboard manager, where there is one.
    ~SelectionOwner();

    // Replaces everything in one step. Throws refused; then the old contents are still there.
    void offer(const Formats& formats);
    void waitUntilLost();

    // How often other programs have read contents of Dravlin's, from whichever selection.
    static qint64 readCount();

private:
    struct Transfer { // of contents that are too large for one piece
        xcb_window_t requestor;
        xcb_atom_t property;
        xcb_atom_t target;
        QByteArray rest;
    };

    void wakeUp();
    void serve();
    void introduce();
    void handle(const xcb_generic_event_t& event);
    void takeOwnership(xcb_timestamp_t now);
    void leaveToManager();
    void answer(const xcb_selection_request_event_t& request);
    bool deliver(xcb_window_t requestor, xcb_atom_t target, xcb_atom_t property);
    bool deliverEach(xcb_window_t requestor, xcb_atom_t list);
    void continueTransfer(const xcb_property_notify_event_t& event);
    void write(xcb_window_t window, xcb_atom_t property, xcb_atom_t type, const QByteArray& bytes);
    void write(xcb_window_t window, xcb_atom_t property, xcb_atom_t type, const QList<quint32>& numbers);

    const QByteArray m_selection;
    Connection m_connection;
    const xcb_window_t m_window;
    const xcb_atom_t m_wakeUp;

    std::mutex m_oneOffer;
    std::mutex m_mutex;
    std::condition_variable m_ownershipChanged;
    Formats m_next;
    std::optional<std::promise<void>> m_nextAnswer;
    bool m_isOwner = false;
    bool m_isEnding = false;

    // Of the thread alone.
    QHash<xcb_atom_t, QByteArray> m_formats;
    xcb_timestamp_t m_ownedSince = XCB_CURRENT_TIME;
    QList<Transfer> m_transfers;
    QDeadlineTimer m_end{QDeadlineTimer::Forever};

    std::thread m_thread;
};

}

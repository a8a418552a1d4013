#pragma once

#include "Base/Descriptor.h"
#include "X11/Connection.h"

#include <mutex>
#include <stop_token>
#include <xcb/xfixes.h>

namespace X11 {

// How often the clipboard got another owner, or lost it, since this was made. The X server doesn't count, so we do.
class SelectionChanges {
public:
    SelectionChanges(); // throws notReachable

    qint64 count();
    // Sleeps until the count is another one, until the stop, or until the server has gone.
    void await(qint64 from, std::stop_token stop);
    // How the clipboard came to the program that has it.
    struct Handover {
        qint64 change = 0;
        quint32 client = 0;
        qint64 formerSince = 0; // the change that gave it to the program before
        bool isAtOnce = false; // after the change before
        bool isAfterEnd = false; // of that program, or it had just given the clipboard up
        bool isFromItself = false;
        bool hadWindows = false; // that program, at one of its last copies
    };
    Handover lastHandover();
    // In which the user copies.
    static bool hasWindows(Connection&, quint32 client);

private:
    void takeEvents();
    void note(const xcb_xfixes_selection_notify_event_t&);

    const Descriptor m_news; // readable after a change that another thread has taken note of, and at a stop
    std::mutex m_mutex;
    Connection m_connection;
    quint8 m_changeEvent = 0;
    qint64 m_count = 0;
    xcb_timestamp_t m_lastTime = 0; // of a change
    bool m_isFree = false;
    Handover m_handover; // the last one
    qint64 m_since = 0; // the change that gave it to that program
};

}

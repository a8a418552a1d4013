#pragma once

#include "Base/Descriptor.h"
#include "X11/Connection.h"

#include <chrono>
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
    // Whether somebody took it over as soon as its last owner had ended.
    bool isInherited();
    // Who had it before its owner.
    struct Former {
        xcb_window_t owner = XCB_WINDOW_NONE;
        bool isInherited = false; // by that one, too
        std::chrono::milliseconds duration{0};
    };
    Former former();

private:
    void takeEvents();
    void note(const xcb_xfixes_selection_notify_event_t&);

    const Descriptor m_news; // readable after a change that another thread has taken note of, and at a stop
    std::mutex m_mutex;
    Connection m_connection;
    quint8 m_changeEvent = 0;
    qint64 m_count = 0;
    std::optional<xcb_timestamp_t> m_freeSince;
    bool m_isInherited = false;
    xcb_window_t m_owner = XCB_WINDOW_NONE; // the last one
    xcb_timestamp_t m_ownedSince = 0;
    Former m_former;
};

}

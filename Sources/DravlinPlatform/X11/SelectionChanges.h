#pragma once

#include "X11/Connection.h"

#include <mutex>

namespace X11 {

// How often the clipboard got another owner, or lost it, since this was made. The X server doesn't count, so we do.
class SelectionChanges {
public:
    SelectionChanges(); // throws notReachable

    qint64 count();

private:
    std::mutex m_mutex;
    Connection m_connection;
    quint8 m_changeEvent = 0;
    qint64 m_count = 0;
};

}

#pragma once

#include "X11/Connection.h"

namespace X11 {

// For a short conversation that leaves nothing behind: a connection that an earlier one has used. A new one has to be
// admitted first, and must ask for the number of every name.
class KeptConnection {
public:
    KeptConnection(); // throws DesktopError::notReachable
    ~KeptConnection();
    KeptConnection(const KeptConnection&) = delete;
    KeptConnection& operator=(const KeptConnection&) = delete;

    Connection& operator*() const { return *m_connection; }
    Connection* operator->() const { return m_connection.get(); }

private:
    std::unique_ptr<Connection> m_connection;
};

}

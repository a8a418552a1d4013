#include "X11/KeptConnection.h"

#include <mutex>
#include <vector>

using namespace X11;

namespace {

// Never closed, as threads may still talk at the end of the program.
struct Idle {
    std::mutex mutex;
    std::vector<std::unique_ptr<Connection>> connections;
};
Idle& idle()
{
    static Idle& idle = *new Idle;
    return idle;
}

bool isAlive(const Connection& connection)
{
    // The server tells everybody about a new keyboard layout, and that would pile up.
    while (const Owned<xcb_generic_event_t> ignored{xcb_poll_for_event(connection)}) { }
    return !xcb_connection_has_error(connection);
}

std::unique_ptr<Connection> take()
{
    const std::lock_guard lock(idle().mutex);
    auto& connections = idle().connections;
    if (connections.empty())
        return nullptr;
    auto connection = std::move(connections.back());
    connections.pop_back();
    return connection;
}

}

KeptConnection::KeptConnection() : m_connection(take())
{
    while (m_connection && !isAlive(*m_connection))
        m_connection = take();
    if (!m_connection)
        m_connection = std::make_unique<Connection>();
}

KeptConnection::~KeptConnection()
{
    const std::lock_guard lock(idle().mutex);
    idle().connections.push_back(std::move(m_connection)); // as many as were ever used at the same time
}

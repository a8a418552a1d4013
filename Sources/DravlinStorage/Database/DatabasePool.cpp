#include "Database/DatabasePool.h"

std::unique_ptr<DatabaseConnection> DatabasePool::takeReader()
{
    {
        const std::lock_guard lock(m_takingReaders);
        if (!m_idleReaders.empty()) {
            std::unique_ptr<DatabaseConnection> reader = std::move(m_idleReaders.back());
            m_idleReaders.pop_back();
            return reader;
        }
    }
    return std::make_unique<DatabaseConnection>(m_writer->path());
}

void DatabasePool::giveBack(std::unique_ptr<DatabaseConnection> reader)
{
    constexpr std::size_t maximumIdleReaders = 4;
    const std::lock_guard lock(m_takingReaders);
    if (!m_idleReaders.empty())
        m_idleReaders.back()->forgetPages(); // the one that is taken next has enough of them
    if (m_idleReaders.size() < maximumIdleReaders)
        m_idleReaders.push_back(std::move(reader));
}

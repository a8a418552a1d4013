#pragma once

#include "Base/Descriptor.h"
#include "Database/DatabaseConnection.h"

#include <array>
#include <atomic>
#include <mutex>
#include <sys/types.h>
#include <thread>

// One connection for writing and as many for reading as are asked for at once, so that neither waits for the other.
class DatabasePool {
public:
    // The writer is ready for use, its database in write-ahead mode, and the lock that of ComputerLock.h.
    DatabasePool(Descriptor lock, std::unique_ptr<DatabaseConnection> writer);
    ~DatabasePool();

    // False once the file or its journal was deleted, moved away or replaced. What is written then is lost, or lands
    // elsewhere.
    bool isInPlace() const;

    // Both run the work in a transaction of its own and give back what it returns.
    template <typename Work>
    auto read(Work work)
    {
        std::unique_ptr<DatabaseConnection> reader = takeReader();
        DatabaseTransaction transaction(*reader, DatabaseTransaction::Kind::read);
        auto result = work(*reader);
        transaction.commit();
        giveBack(std::move(reader));
        return result;
    }

    template <typename Work>
    auto write(Work work)
    {
        const std::lock_guard lock(m_writing);
        DatabaseTransaction transaction(*m_writer, DatabaseTransaction::Kind::write);
        auto result = work(*m_writer);
        transaction.commit();
        m_writer->forgetPages(); // the next text has its words on others
        if (m_journalHoldsDeleted || !m_isJournalMarked)
            m_journalHoldsDeleted = !m_writer->emptyJournal();
        ++m_changes;
        if (!m_isJournalWatched.exchange(true))
            m_journalWatch = std::jthread([this](std::stop_token stop) { moveJournalOnceQuiet(stop); });
        return result;
    }

    // For work that deletes what nobody shall find on the disk any more. SQLite overwrites it, but for what it has
    // copied from page to page before; only VACUUM would clear that too, and takes seconds for a long history.
    template <typename Work>
    auto erase(Work work)
    {
        return write([&](DatabaseConnection& connection) {
            m_journalHoldsDeleted = true;
            return work(connection);
        });
    }

    void copyInto(DatabaseConnection& destination)
    {
        std::unique_ptr<DatabaseConnection> reader = takeReader();
        reader->copyInto(destination);
        giveBack(std::move(reader));
    }

private:
    using Place = std::array<std::pair<dev_t, ino_t>, 2>; // device and number of the file and of its journal
    static Place placeOf(const QString& path);

    void moveJournalOnceQuiet(std::stop_token stop);
    std::unique_ptr<DatabaseConnection> takeReader();
    void giveBack(std::unique_ptr<DatabaseConnection> reader);

    const Descriptor m_lock; // until all connections are closed
    const std::unique_ptr<DatabaseConnection> m_writer;
    const Place m_place;
    const bool m_isJournalMarked; // or it must not hold anything for long
    std::mutex m_writing;
    bool m_journalHoldsDeleted = true; // of a process that was killed; guarded by the mutex above
    std::mutex m_takingReaders;
    std::vector<std::unique_ptr<DatabaseConnection>> m_idleReaders;
    std::atomic<int> m_changes = 0;
    std::atomic<bool> m_isJournalWatched = false;
    std::jthread m_journalWatch; // uses all of the above
};

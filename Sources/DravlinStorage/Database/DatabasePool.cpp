#include "Database/DatabasePool.h"

#include "Background/Pause.h"
#include "Database/DatabaseError.h"
#include "Database/DatabaseJournals.h"

#include <QFile>

#include <sys/stat.h>

namespace {

std::pair<dev_t, ino_t> fileAt(const QString& path)
{
    struct stat found = {};
    ::stat(QFile::encodeName(path).constData(), &found);
    return {found.st_dev, found.st_ino};
}

}

DatabasePool::DatabasePool(Descriptor lock, std::unique_ptr<DatabaseConnection> writer)
    : m_lock(std::move(lock)), m_writer(std::move(writer)), m_place(placeOf(m_writer->path())),
      m_isJournalMarked(DatabaseJournals::mark(m_writer->path()))
{
    if (!m_isJournalMarked)
        m_writer->emptyJournal();
}

// SQLite leaves the journals of a file that is gone where they are.
DatabasePool::~DatabasePool()
{
    m_journalWatch = {};
    const auto [database, journal] = placeOf(m_writer->path());
    if (database != m_place[0] && journal == m_place[1]) {
        m_writer->emptyJournal(); // into the former file, which may only have another name now
        DatabaseJournals::remove(m_writer->path());
    }
}

DatabasePool::Place DatabasePool::placeOf(const QString& path)
{
    return {fileAt(path), fileAt(path + QLatin1StringView("-wal"))};
}

bool DatabasePool::isInPlace() const { return placeOf(m_writer->path()) == m_place; }

// SQLite does so by itself after 16,000 pages, and all copies would wait for it: on a hard disk, half a minute.
void DatabasePool::moveJournalOnceQuiet(std::stop_token stop)
{
    using namespace std::chrono_literals;
    for (int known = 0; known != m_changes;) {
        known = m_changes;
        if (!pause(1s, stop))
            return;
    }
    try {
        if (isInPlace()) {
            std::unique_ptr<DatabaseConnection> connection = takeReader();
            connection->moveJournal();
            giveBack(std::move(connection));
            const std::lock_guard lock(m_writing);
            if (m_journalHoldsDeleted) // somebody was still reading it then
                m_journalHoldsDeleted = !m_writer->emptyJournal();
        }
    } catch (const Error<DatabaseError>& error) {
        qWarning("The journal of the database stays as it is: %s", error.what());
    }
    m_isJournalWatched = false;
}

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

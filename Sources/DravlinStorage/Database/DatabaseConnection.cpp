#include "Database/DatabaseConnection.h"

#include "Database/DatabaseError.h"
#include "Text/Utf8.h"

#include <QFile>

#include <SQLiteCpp/Backup.h>
#include <SQLiteCpp/SQLiteCpp.h>
#include <sqlite3.h>

namespace {

// How long another process may keep the database from us. Bringing a long history up to date takes a while. Opening
// waits for nobody, except where a program keeps the whole file to itself; Dravlin can't start as long as we wait then.
constexpr int busyTimeoutMilliseconds = 20'000;
constexpr int openingTimeoutMilliseconds = 2'000;
constexpr int emptyingTimeoutMilliseconds = 500;

// Searches that differ in their filters are statements of their own.
constexpr std::size_t maximumKeptStatements = 100;

DatabaseError kind(int code)
{
    switch (code & 0xff) { // the rest only says more about it
    case SQLITE_BUSY:
    case SQLITE_LOCKED:
        return DatabaseError::busy;
    case SQLITE_FULL:
        return DatabaseError::diskFull;
    case SQLITE_READONLY:
        return DatabaseError::readOnly;
    case SQLITE_CANTOPEN:
        return DatabaseError::cannotOpen;
    case SQLITE_CORRUPT:
    case SQLITE_NOTADB:
        return DatabaseError::damaged;
    case SQLITE_CONSTRAINT:
        return DatabaseError::constraintViolated;
    default:
        return DatabaseError::failed;
    }
}

// Runs the work, with its failures as our own.
template <typename Work>
auto checked(Work work)
{
    try {
        return work();
    } catch (const SQLite::Exception& exception) {
        throw Error(kind(exception.getErrorCode()), {QString::fromUtf8(exception.what())});
    }
}

void bind(SQLite::Statement& statement, int index, std::monostate) { statement.bind(index); }
void bind(SQLite::Statement& statement, int index, qint64 number) { statement.bind(index, int64_t(number)); }
void bind(SQLite::Statement& statement, int index, double number) { statement.bind(index, number); }
void bind(SQLite::Statement& statement, int index, const std::string& text) { statement.bind(index, text); }

}

DatabaseRows::~DatabaseRows()
{
    if (!m_statement) // moved from
        return;
    m_statement->tryReset();
    m_statement->clearBindings(); // which may be megabytes
}

bool DatabaseRows::next()
{
    m_column = 0;
    return checked([this] { return m_statement->executeStep(); });
}

bool DatabaseRows::isNull(int column) const { return m_statement->getColumn(column).isNull(); }

qint64 DatabaseRows::integer(int column) const { return m_statement->getColumn(column).getInt64(); }

QByteArrayView DatabaseRows::bytes(int column) const
{
    const SQLite::Column value = m_statement->getColumn(column);
    const void* bytes = value.getBlob(); // before its size, which may change with it
    return {static_cast<const char*>(bytes), value.getBytes()};
}

// A U+FEFF at the start belongs to the text. What a damaged database holds is repaired.
QString DatabaseRows::text(int column) const
{
    if (const auto exact = decodeUtf8(bytes(column)))
        return *exact;
    return QString::fromUtf8(bytes(column));
}

Date DatabaseRows::date(int column) const
{
    return dateFromSeconds(m_statement->getColumn(column).getDouble()).value_or(Date());
}

DatabaseConnection::DatabaseConnection(const QString& path) : m_path(path)
{
    // SQLite would let everybody read it.
    std::ignore = QFile(path).open(QFile::WriteOnly | QFile::NewOnly, QFile::ReadOwner | QFile::WriteOwner);
    checked([&] {
        constexpr int oneThreadAtATime = SQLITE_OPEN_NOMUTEX;
        m_database = std::make_unique<SQLite::Database>(
            path.toStdString(), SQLITE_OPEN_READWRITE | oneThreadAtATime, openingTimeoutMilliseconds);
        // A text changes hundreds of pages, since its words lie all over the index. Moving them from the journal to the
        // database after every few texts would take longer than saving these does.
        m_database->exec("PRAGMA foreign_keys = ON; PRAGMA cache_size = -16000; PRAGMA wal_autocheckpoint = 16000;"
                         "PRAGMA secure_delete = ON"); // or deleted texts could still be read from the file
        m_database->setBusyTimeout(busyTimeoutMilliseconds);
    });
}

DatabaseConnection::~DatabaseConnection() = default;

DatabaseRows DatabaseConnection::query(const std::string& sql, const DatabaseValues& values)
{
    return checked([&] {
        auto kept = m_statements.find(sql);
        if (kept == m_statements.end()) {
            if (m_statements.size() == maximumKeptStatements)
                m_statements.clear();
            kept = m_statements.emplace(sql, std::make_shared<SQLite::Statement>(*m_database, sql)).first;
        }
        DatabaseRows rows(kept->second);
        for (std::size_t index = 0; index < values.size(); ++index)
            std::visit([&](const auto& value) { bind(*kept->second, int(index) + 1, value); }, values[index].content);
        return rows;
    });
}

qint64 DatabaseConnection::execute(const std::string& sql, const DatabaseValues& values)
{
    DatabaseRows rows = query(sql, values);
    while (rows.next()) { }
    return m_database->getChanges();
}

void DatabaseConnection::executeScript(const char* sql)
{
    checked([&] { m_database->exec(sql); });
}

void DatabaseConnection::copyInto(DatabaseConnection& destination)
{
    checked([&] {
        SQLite::Backup backup(*destination.m_database, *m_database);
        if (const int result = backup.executeStep(-1); result != SQLITE_DONE)
            throw SQLite::Exception("The database could not be copied", result);
    });
}

void DatabaseConnection::forgetPages() noexcept { sqlite3_db_release_memory(m_database->getHandle()); }

void DatabaseConnection::moveJournal() noexcept
{
    sqlite3_wal_checkpoint_v2(m_database->getHandle(), nullptr, SQLITE_CHECKPOINT_PASSIVE, nullptr, nullptr);
}

bool DatabaseConnection::emptyJournal() noexcept
{
    sqlite3* const database = m_database->getHandle();
    sqlite3_busy_timeout(database, emptyingTimeoutMilliseconds);
    const int result = sqlite3_wal_checkpoint_v2(database, nullptr, SQLITE_CHECKPOINT_TRUNCATE, nullptr, nullptr);
    sqlite3_busy_timeout(database, busyTimeoutMilliseconds);
    return result == SQLITE_OK;
}

void DatabaseConnection::rollBack() noexcept
{
    m_database->tryExec("ROLLBACK"); // which fails where SQLite has done so itself, as it does when the disk is full
}

DatabaseTransaction::DatabaseTransaction(DatabaseConnection& connection, Kind kind) : m_connection(connection)
{
    // One that reads first and then writes would fail if somebody else had written in between.
    connection.execute(kind == Kind::write ? "BEGIN IMMEDIATE" : "BEGIN");
}

DatabaseTransaction::~DatabaseTransaction()
{
    if (!m_isCommitted)
        m_connection.rollBack();
}

void DatabaseTransaction::commit()
{
    m_connection.execute("COMMIT");
    m_isCommitted = true;
}

#pragma once

#include "Base/Date.h"
#include "Base/Enumeration.h"
#include "Base/Numbers.h"

#include <QByteArrayView>
#include <QString>

#include <memory>
#include <string>
#include <unordered_map>
#include <variant>
#include <vector>

namespace SQLite {
class Database;
class Statement;
}

// What a statement gets in place of one "?".
struct DatabaseValue {
    DatabaseValue(const QString& text) : content(text.toStdString()) { }
    DatabaseValue(const std::string& text) : content(text) { } // in UTF-8
    DatabaseValue(WholeNumber auto number) : content(qint64(number)) { }
    DatabaseValue(std::same_as<bool> auto truth) : content(qint64(truth)) { }
    DatabaseValue(double number) : content(number) { }
    DatabaseValue(Date date) : content(secondsFromDate(date)) { }
    template <typename Enumeration>
    requires std::is_enum_v<Enumeration> DatabaseValue(Enumeration value) : DatabaseValue(rawValue(value)) { }
    template <typename Value>
    DatabaseValue(const std::optional<Value>& value)
    {
        if (value)
            *this = DatabaseValue(*value);
    }

    std::variant<std::monostate, qint64, double, std::string> content;
};

using DatabaseValues = std::vector<DatabaseValue>;

// The rows that a statement answers with.
class DatabaseRows {
public:
    explicit DatabaseRows(std::shared_ptr<SQLite::Statement> statement) : m_statement(std::move(statement)) { }
    DatabaseRows(DatabaseRows&&) = default;
    ~DatabaseRows();

    // Goes on to the next row, if there is one.
    bool next();

    // The columns of a row, from left to right. Only an optional can take a NULL for what it is.
    template <typename Type>
    Type take()
    {
        if constexpr (std::same_as<Type, QString>)
            return text(m_column++);
        else if constexpr (std::same_as<Type, QByteArrayView>) // UTF-8, there until the next row
            return bytes(m_column++);
        else if constexpr (std::same_as<Type, qint64>)
            return integer(m_column++);
        else if constexpr (std::same_as<Type, bool>)
            return integer(m_column++) != 0;
        else if constexpr (std::same_as<Type, Date>)
            return date(m_column++);
        else if (isNull(m_column))
            return ++m_column, std::nullopt;
        else
            return take<typename Type::value_type>();
    }

private:
    bool isNull(int column) const;
    qint64 integer(int column) const;
    QByteArrayView bytes(int column) const;
    QString text(int column) const;
    Date date(int column) const;

    std::shared_ptr<SQLite::Statement> m_statement;
    int m_column = 0;
};

// One connection to an SQLite database, for one thread at a time. Statements are prepared once and kept, so a text must
// not be run again while its rows are still being read. Everything throws DatabaseError.
class DatabaseConnection {
public:
    // Makes the file, readable by the user alone, if there is none.
    explicit DatabaseConnection(const QString& path);
    ~DatabaseConnection();

    const QString& path() const { return m_path; }

    DatabaseRows query(const std::string& sql, const DatabaseValues& values = {});
    // Answers how many rows changed.
    qint64 execute(const std::string& sql, const DatabaseValues& values = {});
    // Several statements without values, which are not kept.
    void executeScript(const char* sql);

    // The first column of the first row.
    template <typename Type>
    std::optional<Type> first(const std::string& sql, const DatabaseValues& values = {})
    {
        DatabaseRows rows = query(sql, values);
        return rows.next() ? std::optional(rows.take<Type>()) : std::nullopt;
    }

    // Makes the other database a copy of this one as it is now.
    void copyInto(DatabaseConnection& destination);
    void forgetPages() noexcept; // that are kept in memory

    // Moves what others don't need from the write-ahead journal into the database, while they read and write.
    void moveJournal() noexcept;
    // Moves all of it, since the journal keeps what was deleted. Answers false where somebody is still reading it, or
    // the disk refuses.
    bool emptyJournal() noexcept;

private:
    friend class DatabaseTransaction;
    void rollBack() noexcept;

    QString m_path;
    std::unique_ptr<SQLite::Database> m_database;
    std::unordered_map<std::string, std::shared_ptr<SQLite::Statement>> m_statements;
};

// Undone unless committed.
class DatabaseTransaction {
public:
    enum class Kind { read, write };

    DatabaseTransaction(DatabaseConnection& connection, Kind kind);
    ~DatabaseTransaction();

    void commit();

private:
    DatabaseConnection& m_connection;
    bool m_isCommitted = false;
};

#pragma once

#include "Base/Error.h"
#include "Json/JsonCoding.h"

#include <QString>
#include <QStringList>

#include <gtest/gtest.h>

#include <optional>
#include <ostream>

// So that a failing test shows its texts and records.
inline void PrintTo(const QString& text, std::ostream* out) { *out << '"' << text.toStdString() << '"'; }
inline void PrintTo(const QByteArray& bytes, std::ostream* out) { *out << '"' << bytes.toStdString() << '"'; }
template <Json::HasFields Record>
void PrintTo(const Record& record, std::ostream* out)
{
    *out << Json::encode(record).toStdString();
}

// The kind of error that the work ends with, if it does.
template <typename Enumeration, typename Work>
std::optional<Enumeration> errorOf(Work work)
{
    try {
        work();
    } catch (const Error<Enumeration>& error) {
        return error.kind;
    }
    return std::nullopt;
}

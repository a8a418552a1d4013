#pragma once

#include "Base/Date.h"
#include "Base/Error.h"
#include "Text/BoundedText.h"

#include <QSet>
#include <QStringList>

#include <algorithm>

// What the stores do with their lists of records, each of which has an `id`.
namespace Records {

// Null where there is none.
template <typename Record>
Record* find(QList<Record>& records, const QString& id)
{
    const auto found = std::ranges::find(records, id, &Record::id);
    return found == records.end() ? nullptr : &*found;
}

// In the place of the one with its identifier, else at the end. The document's rules tell whether there was room.
template <typename Record>
void upsert(QList<Record>& records, const Record& record)
{
    if (Record* replaced = find(records, record.id))
        *replaced = record;
    else
        records.append(record);
}

// These two answer whether the record was there.
template <typename Record>
bool remove(QList<Record>& records, const QString& id)
{
    return records.removeIf([&id](const Record& record) { return record.id == id; }) > 0;
}

template <typename Record>
bool setFavorite(QList<Record>& records, const QString& id, bool favorite)
{
    Record* record = find(records, id);
    if (!record)
        return false;
    record->favorite = favorite;
    record->updatedAt = currentDate();
    return true;
}

// Throws for the first record that repeats an identifier or isn't valid, and names it.
template <typename Record, typename Failure>
void validate(const QList<Record>& records, bool (*isValid)(const Record&), Failure invalid)
{
    QSet<QString> seen;
    seen.reserve(records.size());
    for (const Record& record : records) {
        if (seen.contains(record.id))
            throw Error(Failure::duplicateIdentifier, {record.id});
        if (!isValid(record))
            throw Error(invalid, {record.id});
        seen.insert(record.id);
    }
}

inline bool isFilled(QStringView text, qsizetype maximumBytes) { return !text.isEmpty() && fits(text, maximumBytes); }

inline bool areFilled(const QStringList& texts, qsizetype maximumCount, qsizetype maximumBytesEach)
{
    return texts.size() <= maximumCount
        && std::ranges::all_of(texts, [=](const QString& text) { return isFilled(text, maximumBytesEach); });
}

}

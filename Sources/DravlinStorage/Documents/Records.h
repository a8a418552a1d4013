#pragma once

#include "Base/Date.h"
#include "Base/Reason.h"
#include "Text/BoundedText.h"
#include "Json/ChangedFields.h"

#include <QLocale>
#include <QSet>
#include <QStringList>

#include <algorithm>

// What the stores do with their lists of records, each of which has an `id`.
namespace Records {

using namespace Qt::StringLiterals;

// Null where there is none.
template <typename Record>
Record* find(QList<Record>& records, const QString& id)
{
    const auto found = std::ranges::find(records, id, &Record::id);
    return found == records.end() ? nullptr : &*found;
}

// The record to store for one that somebody has edited, if it is known what it was before: only their changes count,
// since others may have changed what is stored. Null where it was deleted meanwhile; then all that they see is kept.
template <typename Record>
Record edited(const Record* stored, const Record& record, const std::optional<Record>& before)
{
    if (!stored || !before)
        return record;
    Record merged = *stored;
    Json::takeChangedFields(merged, *before, record);
    return merged;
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

// What must hold for each record, and the sentence for who typed one that breaks it.
template <typename Record>
struct Rule {
    bool (*holds)(const Record&);
    QStringView otherwise;
};

// Throws for the first record that repeats an identifier or breaks a rule, and names it.
template <typename Record, std::size_t ruleCount, typename Failure>
void validate(const QList<Record>& records, const Rule<Record> (&rules)[ruleCount], Failure invalid)
{
    QSet<QString> seen;
    seen.reserve(records.size());
    for (const Record& record : records) {
        if (seen.contains(record.id))
            throw Error(Failure::duplicateIdentifier, {record.id});
        for (const Rule<Record>& rule : rules) {
            if (!rule.holds(record))
                throw ErrorWithReason(invalid, {record.id}, rule.otherwise.toString());
        }
        seen.insert(record.id);
    }
}

// Throws where there are more records than allowed. They are called so: "notes".
template <typename Failure>
void checkRoom(qsizetype count, qsizetype most, const QString& records, Failure otherwise)
{
    if (count > most) {
        throw ErrorWithReason(otherwise, {},
            u"There are too many %1: up to %2 are allowed."_s.arg(records, QLocale(QLocale::English).toString(most)));
    }
}

// The sentences for what concerns all records, which are called so: "notes".
template <typename Failure>
QString describe(const Error<Failure>& error, const QString& records)
{
    switch (error.kind) {
    case Failure::unsupportedFormatVersion:
        return u"A newer version of Dravlin has written the file."_s;
    case Failure::duplicateIdentifier:
        return u"Two of the %1 have the same identifier."_s.arg(records);
    case Failure::corruptDocument:
        return u"The %1 can’t be read."_s.arg(records);
    case Failure::documentTooLarge:
        return u"All %1 together are too long."_s.arg(records);
    default:
        return u"One of the %1 is not valid."_s.arg(records);
    }
}

inline bool isFilled(QStringView text, qsizetype maximumBytes) { return !text.isEmpty() && fits(text, maximumBytes); }

inline bool areFilled(const QStringList& texts, qsizetype maximumCount, qsizetype maximumBytesEach)
{
    return texts.size() <= maximumCount
        && std::ranges::all_of(texts, [=](const QString& text) { return isFilled(text, maximumBytesEach); });
}

}

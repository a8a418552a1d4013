#pragma once

#include "Base/Date.h"
#include "Base/UUID.h"
#include "Launcher/RecordChange.h"
#include "Look/Form.h"

// What the forms of notes, quicklinks and snippets have in common.

// Also gets the record as the form showed it at first, so that it can tell what the user has changed.
template <typename Record>
using SaveRecord = std::function<void(const Record& typed, const Record& before, const SaveAnswer&)>;

namespace RecordForm {

// A failure becomes a warning of that title.
SaveAnswer answerTo(const Form::Reply& reply, const QString& title);

TextField* addListField(Form& form, const QString& label, const QStringList& values, const QString& placeholder);
// Trimmed and without empty ones. Of words that differ only in case, the first spelling stays.
QStringList commaList(const QString& text);
// Trimmed; nothing for blanks alone.
std::optional<QString> optionalText(const QString& text);

// The record as it is saved now. A new one gets its identifier and its birthday.
template <typename Record>
Record revised(const std::optional<Record>& edited)
{
    Record record = edited.value_or(Record());
    record.updatedAt = currentDate();
    if (!edited) {
        record.id = newUpperCaseUUID();
        record.createdAt = record.updatedAt;
    }
    return record;
}

}

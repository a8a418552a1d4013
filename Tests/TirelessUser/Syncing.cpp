#include "Syncing.h"

using namespace Qt::StringLiterals;

void remember(Person& person, const Record& record, const QString& lineAfter)
{
    QStringList& lines = person.expected.*record.kind->lines;
    lines.removeOne(record.line);
    if (!lineAfter.isEmpty())
        lines.append(lineAfter);
    const auto isAboutIt = [&](const Unfinished& left) {
        return !record.line.isEmpty() && left.kind == record.kind && left.record == record.line;
    };
    if (lineAfter.isEmpty())
        person.unfinished.removeIf(isAboutIt);
    for (Unfinished& left : person.unfinished) {
        if (isAboutIt(left))
            left.record = lineAfter;
    }
}

QString sync(Person& person, const Record& record)
{
    const auto& [kind, lineBefore] = record;
    const bool isNew = lineBefore.isEmpty();
    Texts texts = kind->textsOf(lineBefore);
    for (const RecordField& field : kind->fields) {
        if (isNew && field.need == RecordField::required)
            texts[field.name] = field.beginning() + person.dice.word();
        else if (!isNew && field.need != RecordField::untouched && field.kind < RecordField::choice
            && person.dice.oneIn(3))
            texts[field.name] += person.dice.word();
    }
    const QString lineAfter = kind->lineOf(texts);
    person.note(u"has from a sync: "_s + lineAfter);
    kind->sync(lineBefore, lineAfter);
    remember(person, record, lineAfter);
    return lineAfter;
}

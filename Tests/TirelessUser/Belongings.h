#pragma once

#include "Json/JsonCoding.h"

#include <QStringList>

// What a person has and could lose, each thing as one line: once as they remember it, and once as it is.
struct Belongings {
    QStringList copies; // in the history
    QStringList marks; // pins and favorites: "pinned text kelonura", "pinned /home/mira/Projects/budget.txt"
    QStringList notes, quicklinks, snippets, workflows, layouts;
    QStringList opened; // what applications were asked to open
    QStringList settings; // all in one line
    QString letter; // what stands in the window of another program

    QStringList copiedTexts() const;
    QStringList typableTexts() const; // of these: Return would take a row before a line break is through
    // The same again stands in the history once.
    void rememberCopy(const QString& line)
    {
        if (!copies.contains(line))
            copies.append(line);
    }
};

// Of the files in the home folder.
Belongings storedBelongings();

// All that a person has put into a record, but not what Dravlin adds by itself.
template <typename Record>
QString lineOf(const Record& record)
{
    Json::Object fields = Json::write(record).template as<Json::Object>();
    for (const char* field : {"id", "createdAt", "updatedAt", "version", "schemaVersion"})
        fields.remove(QString::fromLatin1(field));
    return QString::fromUtf8(Json::text({fields}));
}

// A text out of such a line.
inline QString fieldOf(const QString& line, const QString& name)
{
    return Json::parse(line.toUtf8()).as<Json::Object>().value(name).as<QString>();
}

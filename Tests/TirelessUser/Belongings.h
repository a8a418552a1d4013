#pragma once

#include "Json/JsonCoding.h"

#include <QStringList>

// What a person has and could lose, each thing as one line: once as they remember it, and once as it is.
struct Belongings {
    QStringList copies; // in the history
    QStringList notes, quicklinks, snippets, workflows, layouts;
    QStringList opened; // what applications were asked to open
    QString letter; // what stands in the window of another program
};

// Of the files in the home folder.
Belongings storedBelongings();

// All that a person has put into a record, but not what Dravlin adds by itself.
template <typename Record>
QString lineOf(const Record& record)
{
    Json::Object fields = Json::write(record).template as<Json::Object>();
    for (const char* field : {"id", "createdAt", "updatedAt", "version"})
        fields.remove(QString::fromLatin1(field));
    return QString::fromUtf8(Json::text({fields}));
}

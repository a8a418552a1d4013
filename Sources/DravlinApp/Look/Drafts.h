#pragma once

#include "Json/JsonCoding.h"

// What somebody typed into a form and has neither saved nor thrown away. It is on the disk a moment after the last key,
// so it outlives Escape, quitting, and a session that ends without a word. Main thread alone.
namespace Drafts {

// What the form is about: a note, a snippet and so on.
struct Record {
    QString kind;
    QString id; // none for a new one

    static constexpr auto jsonFields()
    {
        return std::tuple(Json::Field("kind", &Record::kind), Json::Field("id", &Record::id));
    }
    bool operator==(const Record&) const = default;
};

// Of one form. Those of new records lie side by side, so that none gets into another.
struct Draft {
    Record record;
    QString id;
    QString given; // a digest of all that the form was given
    QMap<QString, QString> typed = {}; // in place of that, by the names of the fields

    static constexpr auto jsonFields()
    {
        return std::tuple(Json::Field("record", &Draft::record), Json::Field("id", &Draft::id),
            Json::Field("given", &Draft::given), Json::Field("typed", &Draft::typed));
    }
    bool operator==(const Draft&) const = default;
};

QList<Draft> kept(const Record& record); // the latest is the last
void keep(const Draft& draft); // in place of what it was before
void forget(const Draft& draft);
void forgetAll(const Record& record);

}

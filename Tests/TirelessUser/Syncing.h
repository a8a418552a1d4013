#pragma once

#include "Person.h"

struct Record {
    const RecordKind* kind = nullptr;
    QString line; // none of one that isn't there
};

// They remember what became of a record, whoever has changed or deleted it.
void remember(Person& person, const Record& record, const QString& lineAfter);

// Another machine of theirs has changed it, or has a new one. Gives the line that it has now.
QString sync(Person& person, const Record& record);

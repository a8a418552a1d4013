#pragma once

#include "FileSearch/FileSearchMatch.h"
#include "Search/Recency.h"

#include <QStringList>

// How much a found file counts beside how well its name fits. Each source weighs folders against files in its own way.
struct FileRelevance {
    int folder;
    int file;

    int bonus(bool isDirectory, const std::optional<Date>& modificationDate, Date now) const
    {
        constexpr Recency recency{.day = 36, .week = 20, .month = 8};
        return (isDirectory ? folder : file)
            + (modificationDate ? recency.bonus(secondsFromDate(now) - secondsFromDate(*modificationDate)) : 0);
    }
};

// What a file is found by, beside its whole name.
struct FileNameParts {
    explicit FileNameParts(const QString& name)
    {
        const qsizetype dot = name.lastIndexOf(u'.');
        base = dot > 0 ? name.first(dot) : name;
        if (dot > 0 && dot + 1 < name.size())
            extension = {name.sliced(dot + 1)};
    }

    QString base; // without the last extension only
    QStringList extension; // one, or none
};

// How well the file's name or path fits what was typed, if at all.
std::optional<int> textScore(const QString& searchText, const DiscoveredFileItem& item);

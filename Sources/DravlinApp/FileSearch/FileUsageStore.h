#pragma once

#include "FileSearch/FileSearchMatch.h"
#include "Search/UsageStore.h"

// Remembers files and folders by their path.
class FileUsageStore : public UsageStore {
public:
    static constexpr UsageRules rules{
        .pinnedKey = QLatin1StringView("filePinned"),
        .favoritesKey = QLatin1StringView("fileFavorites"),
        .countsKey = QLatin1StringView("fileUseCounts"),
        .timesKey = QLatin1StringView("fileLastUsed"),
        .pinned = 280,
        .favorite = 120,
        .perUse = 8,
        .mostForUses = 72,
        .recency = {.day = 60, .week = 32, .month = 12},
        .habit = 120,
    };

    explicit FileUsageStore(const QString& suiteName = QStringLiteral("com.quenzel.dravlin.files"))
        : UsageStore(rules, suiteName)
    {
    }

    void recordOpen(const QString& path, Date at) { recordUse(path, at); }

    // Those that count most, whether they are still there or not.
    QStringList pathsInUse(qsizetype limit, Date now) const;
    // What to offer before anything is typed: all that is remembered and still there.
    QList<FileSearchMatch> recentAndFavoriteMatches(qsizetype limit, Date now) const;
};

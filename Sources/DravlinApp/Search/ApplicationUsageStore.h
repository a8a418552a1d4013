#pragma once

#include "Search/UsageStore.h"

// Remembers applications by the `id` of their DiscoveredApplication.
class ApplicationUsageStore : public UsageStore {
public:
    static constexpr UsageRules rules{
        .pinnedKey = QLatin1StringView("applicationPinned"),
        .favoritesKey = QLatin1StringView("applicationFavorites"),
        .countsKey = QLatin1StringView("applicationUseCounts"),
        .timesKey = QLatin1StringView("applicationLastUsed"),
        .pinned = 420,
        .favorite = 220,
        .perUse = 14,
        .mostForUses = 140,
        .recency = {.day = 130, .week = 80, .month = 35},
        .habit = 100,
    };

    explicit ApplicationUsageStore(const QString& suiteName = QStringLiteral("com.quenzel.dravlin.launcher"))
        : UsageStore(rules, suiteName)
    {
    }

    void recordLaunch(const QString& key, Date at) { recordUse(key, at); }
};

#pragma once

#include "Search/Recency.h"

#include "Base/Date.h"
#include "System/PreferenceSuite.h"

#include <QSet>

#include <atomic>

// What the user pinned, marked as a favourite and used, how often and when last. One kind of result keeps its records
// under names of its own, and gives them a weight of its own.
struct UsageRules {
    QLatin1StringView pinnedKey;
    QLatin1StringView favoritesKey;
    QLatin1StringView countsKey;
    QLatin1StringView timesKey;
    int pinned;
    int favorite;
    int perUse;
    int mostForUses;
    Recency recency;
    int habit; // from this boost on, its first letters are enough
};

// All calls see what is stored right now, cost little when nothing changed, and may come from every thread.
class UsageStore {
public:
    UsageStore(const UsageRules& rules, const QString& suiteName) : m_rules(rules), m_suite(suiteName) { }

    bool isPinned(const QString& key) const { return records()->pinned.contains(key); }
    bool isFavorite(const QString& key) const { return records()->favorites.contains(key); }
    // As the last of the other calls saw them, for drawing: this one reads no file and waits for nobody.
    struct Marks {
        bool isPinned, isFavorite;
    };
    Marks lastSeenMarks(const QString& key) const;

    // Answer whether the mark is there now. Throw FileError.
    bool togglePinned(const QString& key) { return toggle(m_rules.pinnedKey, key); }
    bool toggleFavorite(const QString& key) { return toggle(m_rules.favoritesKey, key); }

    // Of each key, for all results of one search: that looks at the file once, which may lie on a slow server.
    std::function<int(const QString& key)> scoreBoost(Date now) const;
    bool isHabit(int scoreBoost) const { return scoreBoost >= m_rules.habit; }

protected:
    void recordUse(const QString& key, Date at);
    // Of all keys that were pinned, marked or used.
    QHash<QString, int> scoreBoosts(Date now) const;

private:
    struct Records {
        QSet<QString> pinned;
        QSet<QString> favorites;
        QMap<QString, double> counts;
        QMap<QString, double> times; // in seconds since 1970
    };
    std::shared_ptr<const Records> records() const;
    int scoreBoost(const Records& records, const QString& key, Date now) const;
    bool toggle(QLatin1StringView list, const QString& key);

    const UsageRules m_rules;
    PreferenceSuite m_suite;
    mutable std::mutex m_mutex;
    mutable std::shared_ptr<const Json::Object> m_values; // that the records were made of
    mutable std::atomic<std::shared_ptr<const Records>> m_records = std::make_shared<const Records>();
};

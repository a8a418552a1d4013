#include "FileSearch/FileUsageStore.h"

#include "Search/BestMatches.h"
#include "System/MountedDisks.h"

QList<FileSearchMatch> FileUsageStore::recentAndFavoriteMatches(qsizetype limit, Date now) const
{
    constexpr int rememberedScore = 500;
    MountedDisks disks;
    QList<FileSearchMatch> matches;
    for (const QString& path : knownKeys()) {
        if (!disks.answersAt(path))
            continue;
        const auto item = DiscoveredFileItem::at(path);
        if (item && !item->name.startsWith(u'.'))
            matches.append({*item, rememberedScore + scoreBoost(path, now)});
    }
    return bestMatches(matches, limit);
}

#include "FileSearch/FileUsageStore.h"

#include "Search/BestMatches.h"
#include "System/MountedDisks.h"

namespace {

struct Known {
    QString path;
    int score;

    QStringView name() const { return QStringView(path).sliced(path.lastIndexOf(u'/') + 1); }
};

bool isBelow(const Known& left, const Known& right)
{
    if (left.score != right.score)
        return left.score < right.score;
    const auto order = byName(left, right);
    return order == 0 ? left.path > right.path : order > 0;
}

}

// Whoever has opened thousands of files looks at a few, so the disk is asked about no more than these.
QList<FileSearchMatch> FileUsageStore::recentAndFavoriteMatches(qsizetype limit, Date now) const
{
    constexpr int rememberedScore = 500;
    std::vector<Known> known;
    for (const auto& [path, boost] : scoreBoosts(now).asKeyValueRange())
        known.push_back({path, rememberedScore + boost});
    std::ranges::make_heap(known, isBelow);

    MountedDisks disks;
    QList<FileSearchMatch> matches;
    for (; !known.empty() && matches.size() < std::max<qsizetype>(limit, 1); known.pop_back()) {
        std::ranges::pop_heap(known, isBelow);
        const Known& best = known.back();
        if (best.name().startsWith(u'.') || !disks.answersAt(best.path))
            continue;
        if (const auto item = DiscoveredFileItem::at(best.path))
            matches.append({*item, best.score});
    }
    return matches;
}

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

std::vector<Known> knownFiles(const QHash<QString, int>& boosts)
{
    constexpr int rememberedScore = 500;
    std::vector<Known> known;
    for (const auto& [path, boost] : boosts.asKeyValueRange())
        known.push_back({path, rememberedScore + boost});
    return known;
}

}

QStringList FileUsageStore::pathsInUse(qsizetype limit, Date now) const
{
    std::vector<Known> known = knownFiles(scoreBoosts(now));
    const auto end = known.begin() + std::min<qsizetype>(limit, std::ssize(known));
    std::ranges::partial_sort(known, end, std::greater(), &Known::score);
    QStringList paths;
    std::transform(known.begin(), end, std::back_inserter(paths), std::mem_fn(&Known::path));
    return paths;
}

// Whoever has opened thousands of files looks at a few, so the disk is asked about no more than these.
QList<FileSearchMatch> FileUsageStore::recentAndFavoriteMatches(qsizetype limit, Date now) const
{
    std::vector<Known> known = knownFiles(scoreBoosts(now));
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

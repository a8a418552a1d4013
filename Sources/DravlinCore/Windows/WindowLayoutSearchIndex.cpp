#include "Windows/WindowLayoutSearchIndex.h"

#include "Base/CanonicalText.h"

#include <algorithm>

WindowLayoutSearchIndex::WindowLayoutSearchIndex(const WindowLayoutDocument& document)
{
    for (const SavedWindowLayout& layout : document.layouts)
        m_entries.append({layout, LauncherTextRanker::Candidate(layout.name, layout.aliases, layout.tags)});
}

QList<WindowLayoutMatch> WindowLayoutSearchIndex::search(const QString& query, int limit) const
{
    const QString normalizedQuery = LauncherTextRanker::normalizeForRanking(query);
    QList<WindowLayoutMatch> matches;
    for (const auto& [layout, candidate] : m_entries) {
        if (const auto score = candidate.score(normalizedQuery))
            matches.append({layout, *score + (layout.favorite ? 120 : 0)});
    }
    std::stable_sort(matches.begin(), matches.end(), [](const WindowLayoutMatch& left, const WindowLayoutMatch& right) {
        if (left.score != right.score)
            return left.score > right.score;
        const auto byName = CanonicalText::compare(left.layout.name, right.layout.name);
        return (byName != 0 ? byName : CanonicalText::compare(left.layout.id, right.layout.id)) < 0;
    });
    matches.resize(std::min<qsizetype>(matches.size(), std::clamp(limit, 1, 100)));
    return matches;
}

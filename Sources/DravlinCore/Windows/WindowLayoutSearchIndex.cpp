#include "Windows/WindowLayoutSearchIndex.h"

#include "Ranking/KeepBest.h"
#include "Text/CanonicalText.h"

WindowLayoutSearchIndex::WindowLayoutSearchIndex(const WindowLayoutDocument& document)
{
    for (const SavedWindowLayout& layout : document.layouts)
        m_entries.append({layout, LauncherTextRanker::Candidate(layout.name, layout.aliases, layout.tags)});
}

QList<WindowLayoutMatch> WindowLayoutSearchIndex::search(const QString& query, int limit) const
{
    const QString normalizedQuery = LauncherTextRanker::normalizeForRanking(query);
    QList<ScoredRecord<SavedWindowLayout>> found;
    for (const auto& [layout, candidate] : m_entries) {
        if (const auto score = candidate.score(normalizedQuery))
            found.append({&layout, *score + (layout.favorite ? 120 : 0)});
    }
    keepBest(found, std::clamp(limit, 1, 100), [](const SavedWindowLayout& left, const SavedWindowLayout& right) {
        const auto byName = CanonicalText::compare(left.name, right.name);
        return byName != 0 ? byName : CanonicalText::compare(left.id, right.id);
    });

    QList<WindowLayoutMatch> matches;
    for (const auto& [layout, score] : found)
        matches.append({*layout, score});
    return matches;
}

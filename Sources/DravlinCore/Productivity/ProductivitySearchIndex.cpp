#include "Productivity/ProductivitySearchIndex.h"

#include "Ranking/KeepBest.h"
#include "Text/NaturalOrder.h"

ProductivitySearchIndex::ProductivitySearchIndex(const ProductivityDocument& document)
{
    for (const Quicklink& quicklink : document.quicklinks)
        m_quicklinks.append({quicklink, quicklink.title, {quicklink.title, quicklink.aliases, quicklink.tags}});
    for (const Snippet& snippet : document.snippets) {
        QStringList aliases = snippet.aliases;
        if (snippet.keyword)
            aliases.append(*snippet.keyword);
        m_snippets.append({snippet, snippet.name, {snippet.name, aliases, snippet.tags}});
    }
}

QList<QuicklinkMatch> ProductivitySearchIndex::quicklinks(const QString& query, int limit) const
{
    return search<QuicklinkMatch>(m_quicklinks, query, limit, [](const Quicklink&) { return true; });
}

QList<SnippetMatch> ProductivitySearchIndex::snippets(
    const QString& query, const std::optional<QString>& targetBundleIdentifier, int limit) const
{
    return search<SnippetMatch>(
        m_snippets, query, limit, [&](const Snippet& snippet) { return snippet.isAllowedIn(targetBundleIdentifier); });
}

QList<SnippetMatch> ProductivitySearchIndex::snippetsForOthers(
    const QString& query, const std::optional<QString>& targetBundleIdentifier, int limit) const
{
    return search<SnippetMatch>(
        m_snippets, query, limit, [&](const Snippet& snippet) { return !snippet.isAllowedIn(targetBundleIdentifier); });
}

template <typename Match, typename Record, typename IsIncluded>
QList<Match> ProductivitySearchIndex::search(
    const QList<Entry<Record>>& entries, const QString& typed, int limit, IsIncluded isIncluded)
{
    struct Found {
        const Entry<Record>* record;
        int score;
        std::optional<QString> argument;
    };
    const ProductivityQuery query(typed);
    QList<Found> found;
    for (const Entry<Record>& entry : entries) {
        if (!isIncluded(entry.record))
            continue;
        if (const auto relevance = entry.names.relevance(query)) {
            const auto argument = entry.names.argument(query);
            const int score = *relevance + (entry.record.favorite ? 140 : 0) + (argument ? 90 : 0);
            found.append({&entry, score, argument});
        }
    }

    keepBest(found, std::clamp(limit, 1, 200), [](const Entry<Record>& left, const Entry<Record>& right) {
        return NaturalOrder::compare(left.title, right.title);
    });
    QList<Match> matches;
    for (const auto& [entry, score, argument] : found)
        matches.append({entry->record, score, argument});
    return matches;
}

QList<QuicklinkMatch> ProductivitySearchEngine::quicklinks(
    const QList<Quicklink>& records, const QString& query, int limit)
{
    ProductivityDocument document;
    document.quicklinks = records;
    return ProductivitySearchIndex(document).quicklinks(query, limit);
}

QList<SnippetMatch> ProductivitySearchEngine::snippets(const QList<Snippet>& records, const QString& query,
    const std::optional<QString>& targetBundleIdentifier, int limit)
{
    ProductivityDocument document;
    document.snippets = records;
    return ProductivitySearchIndex(document).snippets(query, targetBundleIdentifier, limit);
}

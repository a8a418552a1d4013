#include "Productivity/ProductivityNames.h"

#include "Ranking/QueryNormalizer.h"
#include "Text/CanonicalText.h"
#include "Text/Characters.h"

#include <algorithm>

using LauncherTextRanker::normalizeForRanking;

namespace {

bool beginsWithWords(const QString& text, const QString& words)
{
    return text.size() > words.size() && text[words.size()] == u' ' && text.startsWith(words);
}

}

ProductivityQuery::ProductivityQuery(const QString& typed)
    : trimmed(typed.trimmed()), lowerCased(QueryNormalizer::lowerCased(trimmed)),
      withSingleBlanks(CanonicalText::lowerCased(typed.simplified())), normalized(QueryNormalizer::normalize(typed)),
      forRanking(normalizeForRanking(typed))
{
}

ProductivityNames::ProductivityNames(const QString& title, const QStringList& aliases, const QStringList& tags)
    : m_candidate(title, aliases, tags)
{
    const QStringList names = QStringList(title) + aliases;
    for (const QString& name : names)
        m_namesForRanking.append(normalizeForRanking(name));

    QStringList longestFirst = names;
    std::stable_sort(longestFirst.begin(), longestFirst.end(),
        [](const QString& left, const QString& right) { return Characters::count(left) > Characters::count(right); });
    for (const QString& name : longestFirst) {
        if (const QString trimmed = name.trimmed(); !trimmed.isEmpty())
            m_longestFirst.append(
                {QueryNormalizer::lowerCased(trimmed), QueryNormalizer::normalize(name), Characters::count(trimmed)});
    }
}

std::optional<int> ProductivityNames::relevance(const ProductivityQuery& query) const
{
    const QString& typed = query.forRanking;
    if (typed.isEmpty())
        return 100;
    for (const QString& name : m_namesForRanking) {
        if (typed == name)
            return 1000;
        if (beginsWithWords(typed, name))
            return 960;
    }
    return m_candidate.score(typed);
}

std::optional<QString> ProductivityNames::argument(const ProductivityQuery& query) const
{
    for (const Invocation& name : m_longestFirst) {
        if (!beginsWithWords(query.normalized, name.normalized))
            continue;
        // The user may have put other blanks between the words of the name.
        return query.lowerCased.startsWith(name.lowerCased)
            ? Characters::withoutFirst(query.trimmed, name.characters).trimmed()
            : query.withSingleBlanks.sliced(name.normalized.size() + 1);
    }
    return std::nullopt;
}

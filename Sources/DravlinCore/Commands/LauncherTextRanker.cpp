#include "Commands/LauncherTextRanker.h"

#include "Base/CanonicalText.h"
#include "Base/Characters.h"
#include "Commands/QueryNormalizer.h"

#include <algorithm>

using namespace Qt::StringLiterals;

namespace {

bool isSubsequence(const QStringList& part, const QStringList& whole)
{
    auto next = part.begin();
    for (auto character = whole.begin(); character != whole.end() && next != part.end(); ++character) {
        if (*character == *next)
            ++next;
    }
    return next == part.end();
}

QStringList normalizedAll(const QStringList& texts)
{
    QStringList normalized;
    for (const QString& text : texts)
        normalized.append(LauncherTextRanker::normalizeForRanking(text));
    return normalized;
}

}

QString LauncherTextRanker::normalizeForRanking(const QString& text)
{
    QString spaced = text;
    for (QChar& unit : spaced) {
        if (u"_-./\\:()[]"_s.contains(unit))
            unit = u' ';
    }
    return QueryNormalizer::normalize(spaced);
}

std::optional<int> LauncherTextRanker::score(
    const QString& query, const QString& candidate, const QStringList& aliases, const QStringList& keywords)
{
    return scoreNormalized(
        normalizeForRanking(query), normalizeForRanking(candidate), normalizedAll(aliases), normalizedAll(keywords));
}

std::optional<int> LauncherTextRanker::scoreNormalized(const QString& normalizedQuery,
    const QString& normalizedCandidate, const QStringList& normalizedAliases, const QStringList& normalizedKeywords)
{
    const QString& query = normalizedQuery;
    const QString& candidate = normalizedCandidate;
    const auto isQuery = [&](const QString& text) { return text == query; };
    const auto startsWithQuery = [&](const QString& text) { return CanonicalText::startsWith(text, query); };
    const auto containsQuery = [&](const QString& text) { return CanonicalText::contains(text, query); };
    const auto any = [](const QStringList& texts, const auto& matches) {
        return std::any_of(texts.begin(), texts.end(), matches);
    };

    if (query.isEmpty())
        return 100;
    if (candidate.isEmpty())
        return std::nullopt;
    if (isQuery(candidate) || any(normalizedAliases, isQuery))
        return 1000;
    if (startsWithQuery(candidate))
        return 920;
    if (any(normalizedAliases, startsWithQuery))
        return 880;
    const QStringList words = candidate.split(u' ', Qt::SkipEmptyParts);
    if (any(words, startsWithQuery))
        return 840;
    if (containsQuery(candidate))
        return 760;
    if (any(normalizedKeywords, isQuery))
        return 720;
    if (any(normalizedKeywords, containsQuery))
        return 650;
    QString initials;
    for (const QString& word : words)
        initials += Characters::first(word, 1);
    if (startsWithQuery(initials))
        return 620;
    const QStringList candidateCharacters = Characters::split(candidate);
    const QStringList queryCharacters = Characters::split(query);
    if (!isSubsequence(queryCharacters, candidateCharacters))
        return std::nullopt;
    const auto surplus = std::max<qsizetype>(candidateCharacters.size() - queryCharacters.size(), 0);
    return 560 - int(std::min<qsizetype>(3 * surplus, 200));
}

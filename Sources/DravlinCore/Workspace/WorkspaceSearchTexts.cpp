#include "Workspace/WorkspaceSearchTexts.h"

#include "Text/Characters.h"

#include <QStringBuilder>

#include <algorithm>

using LauncherTextRanker::Candidate;
using LauncherTextRanker::normalizeForRanking;

WorkspaceQuery::WorkspaceQuery(const QString& typed, Letters foundBy)
    : text(normalizeForRanking(typed)), words(text.split(u' ', Qt::SkipEmptyParts)), letters(foundBy)
{
}

WorkspaceSearchTexts WorkspaceSearchTexts::ofNote(const QString& title, const QString& body, const QStringList& tags)
{
    return {Candidate(title, {}, tags), body, QStringList(title) + tags};
}

WorkspaceSearchTexts WorkspaceSearchTexts::ofSetting(
    const QString& title, const QString& subtitle, const QStringList& aliases, const QStringList& keywords)
{
    return {Candidate(title, aliases, keywords), {}, QStringList{title, subtitle} + aliases + keywords};
}

WorkspaceSearchTexts::WorkspaceSearchTexts(const Candidate& candidate, const QString& body, const QStringList& others)
    : m_candidate(candidate), m_everything(normalizeForRanking(body)), m_bodySize(m_everything.size())
{
    m_everything = m_everything % u' ' % normalizeForRanking(others.join(u' '));
}

std::optional<int> WorkspaceSearchTexts::score(const WorkspaceQuery& query) const
{
    if (const auto score = m_candidate.score(query.text, query.letters))
        return score;
    // Where one of the words is missing, the query as a whole is missing too.
    const auto isThere = [this](const QString& word) { return Characters::indexOf(m_everything, word) >= 0; };
    if (!std::all_of(query.words.begin(), query.words.end(), isThere))
        return std::nullopt;

    const qsizetype place = Characters::indexOf(QStringView(m_everything).first(m_bodySize), query.text);
    if (place >= 0)
        return place == 0 ? 700 : 560;
    // Words in any order, perhaps inside longer ones. A single one is too little to go by.
    const auto wordCount = int(std::min<qsizetype>(query.words.size(), 6));
    return wordCount < 2 ? std::nullopt : std::optional(600 + 12 * wordCount);
}

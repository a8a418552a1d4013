#include "Catalogs/ExtensionCommandSearch.h"

#include "Ranking/QueryNormalizer.h"
#include "Text/Characters.h"
#include "Text/NaturalOrder.h"

SearchableExtensionCommand::SearchableExtensionCommand(
    const CommandDescriptor& launcherCommand, const QString& commandID)
    : descriptor(launcherCommand), candidate(descriptor.title, descriptor.aliases, descriptor.keywords)
{
    if (descriptor.arguments.isEmpty())
        return;
    for (const QString& label : QStringList{commandID, descriptor.title} + descriptor.aliases)
        invocationLabels.append({QueryNormalizer::lowerCased(label) + u' ', Characters::count(label) + 1});
    // Of two that are equally long, both fit a query only if they are the same.
    std::ranges::sort(invocationLabels, std::greater(), &InvocationLabel::length);
}

ExtensionCommandSearch::ExtensionCommandSearch(
    const QString& query, int labelScore, LauncherTextRanker::Letters letters)
    : m_trimmed(query.trimmed()), m_normalized(LauncherTextRanker::normalizeForRanking(m_trimmed)),
      m_lowered(QueryNormalizer::lowerCased(m_trimmed)), m_labelScore(labelScore), m_letters(letters)
{
}

auto ExtensionCommandSearch::hit(const SearchableExtensionCommand& command) const -> std::optional<Hit>
{
    const auto score = command.candidate.score(m_normalized, m_letters);
    const auto argument = argumentFor(command);
    // The ranker doesn't see separators. It takes "open /" for "open", and the argument would be lost. Likewise that of
    // "weather la" where it finds these letters in "Weather at Place".
    if (argument
        && (score.value_or(0) <= LauncherTextRanker::bestOfScattered
            || LauncherTextRanker::normalizeForRanking(*argument).isEmpty()))
        return Hit{{&command, m_labelScore}, argument};
    return score ? std::optional(Hit{{&command, *score}}) : std::nullopt;
}

// Never empty, since the query is trimmed.
std::optional<QString> ExtensionCommandSearch::argumentFor(const SearchableExtensionCommand& command) const
{
    for (const auto& [start, length] : command.invocationLabels) {
        if (m_lowered.startsWith(start) && Characters::isBoundary(m_lowered, start.size()))
            return Characters::withoutFirst(m_trimmed, length).trimmed();
    }
    return std::nullopt;
}

QList<ExtensionCommandSearchMatch> ExtensionCommandSearch::best(QList<Hit> hits, qsizetype limit)
{
    keepBest(hits, std::max<qsizetype>(limit, 1), [](const auto& left, const auto& right) {
        return NaturalOrder::compare(left.descriptor.title, right.descriptor.title);
    });
    QList<ExtensionCommandSearchMatch> matches;
    for (const Hit& found : std::as_const(hits))
        matches.append({found.record->descriptor, found.score, found.argument});
    return matches;
}

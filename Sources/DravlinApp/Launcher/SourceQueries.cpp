#include "Launcher/SourceQueries.h"

#include "Calculator/LocalCalculator.h"
#include "Commands/LauncherCommandMatcher.h"
#include "FileSearch/FileSearchProvider.h"
#include "FileSearch/FileUsageStore.h"
#include "Launcher/ClipboardQuery.h"

using namespace Qt::StringLiterals;
using Scope = LauncherQueryScope;

namespace {

// What each kind earns beside how well it fits the text. Answers to a question have no text to fit.
constexpr int applicationOffset = 170;
constexpr int fileOffset = 145;
constexpr int commandOffset = 80;
constexpr int calculationScore = 1460;
constexpr int utilityScore = 1420;

template <typename Matches>
SourceAnswer answerOf(const Matches& matches, int offset)
{
    SourceAnswer answer;
    for (const auto& match : matches)
        answer.results.append({match, match.baseScore + offset});
    return answer;
}

qsizetype fileLimit(const LauncherSearch& search)
{
    const qsizetype wanted =
        search.route.scope == Scope::files ? search.limit : std::max<qsizetype>(search.limit / 2, 32);
    return std::min<qsizetype>(wanted, search.isBrowsing() ? 24 : 240);
}

template <typename Failure, typename Ask>
SourceAnswer answerTo(Ask ask, int score)
{
    try {
        return {.results = {{ask(), score}}};
    } catch (const Error<Failure>&) { // no question after all
        return {};
    }
}

// Scopes that list one family of commands.
QLatin1StringView commandFamily(Scope scope)
{
    switch (scope) {
    case Scope::system:
        return "system."_L1;
    case Scope::windows:
        return "window."_L1;
    case Scope::notes:
        return "notes."_L1;
    case Scope::ai:
        return "ai."_L1;
    case Scope::workflows:
        return "workflow."_L1;
    case Scope::calendar:
        return "calendar."_L1;
    default:
        return {};
    }
}

SourceAnswer matchingCommands(const LauncherQueryRoute& route, const QList<CommandDescriptor>& commands)
{
    const QLatin1StringView family = commandFamily(route.scope);
    SourceAnswer answer;
    for (const CommandDescriptor& command : commands) {
        const auto score =
            command.id.rawValue.startsWith(family) ? LauncherCommandMatcher::score(route, command) : std::nullopt;
        if (score)
            answer.results.append({command, *score + commandOffset});
    }
    return answer;
}

}

std::map<ResultSource, SourceQuery> sourceQueries(const LauncherSearch& search, const SearchedSources& sources)
{
    const LauncherQueryRoute& route = search.route;
    const bool isBrowsing = search.isBrowsing();
    const bool isBrowsingAll = isBrowsing && route.scope == Scope::all;

    std::map<ResultSource, SourceQuery> queries;
    if (route.includes(Scope::clipboard) && sources.clipboard) {
        queries[ResultSource::clipboard] = [search, storage = sources.clipboard](std::stop_token stop) {
            return ClipboardQuery::run(*storage, search, stop);
        };
    }
    if (isBrowsingAll)
        return queries;

    if (route.includes(Scope::applications)) {
        queries[ResultSource::applications] = [search, catalog = sources.applications](std::stop_token) {
            return answerOf(
                catalog->search(search.route.searchText, std::min<qsizetype>(search.limit, 180)), applicationOffset);
        };
    }
    if (route.includes(Scope::files)) {
        queries[ResultSource::files] = [search, provider = sources.files](std::stop_token stop) {
            const qsizetype limit = fileLimit(search);
            return answerOf(search.isBrowsing() ? FileUsageStore().recentAndFavoriteMatches(limit, search.now)
                                                : provider->search(search.route.searchText, limit, stop),
                fileOffset);
        };
    }
    if (!isBrowsing && route.scope == Scope::utilities) {
        queries[ResultSource::utilities] = [search](std::stop_token) {
            return answerTo<DeveloperUtilityError>(
                [&] { return DeveloperUtilityEngine::run(search.route.searchText, search.now); }, utilityScore);
        };
    }
    if (!isBrowsing
        && (route.scope == Scope::calculator
            || (route.scope == Scope::all && LocalCalculator::looksLikeCalculation(route.searchText)))) {
        queries[ResultSource::calculator] = [search](std::stop_token) {
            return answerTo<CalculatorError>(
                [&] { return LocalCalculator::evaluate(search.route.searchText, search.now); }, calculationScore);
        };
    }
    if (route.includes(Scope::commands) || route.scope == Scope::contacts || !commandFamily(route.scope).isEmpty()) {
        queries[ResultSource::commands] = [route, commands = sources.commands](
                                              std::stop_token) { return matchingCommands(route, commands); };
    }
    return queries;
}

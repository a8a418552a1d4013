#include "Commands/LauncherCommandMatcher.h"

#include "Ranking/LauncherTextRanker.h"

std::optional<int> LauncherCommandMatcher::score(const LauncherQueryRoute& route, const CommandDescriptor& command)
{
    if (route.directCommandID)
        return command.id == *route.directCommandID ? std::optional(1000) : std::nullopt;
    const LauncherTextRanker::Candidate candidate(command.title, command.aliases, command.keywords);
    return candidate.scoreOfAction(LauncherTextRanker::normalizeForRanking(route.searchText));
}

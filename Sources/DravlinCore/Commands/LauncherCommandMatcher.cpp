#include "Commands/LauncherCommandMatcher.h"

std::optional<int> LauncherCommandMatcher::score(
    const LauncherQueryRoute& route, const CommandDescriptor& command, LauncherTextRanker::Letters letters)
{
    if (route.directCommandID)
        return command.id == *route.directCommandID ? std::optional(1000) : std::nullopt;
    const LauncherTextRanker::Candidate candidate(command.title, command.aliases, command.keywords);
    return candidate.score(LauncherTextRanker::normalizeForRanking(route.searchText), letters);
}

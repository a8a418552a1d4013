#include "Commands/LauncherCommandMatcher.h"

#include "Commands/LauncherTextRanker.h"
#include "Text/CanonicalText.h"

#include <algorithm>

namespace {

// "save layout" means "Save Current Window Layout", and "screen lock" means "Lock Screen".
bool namesWordsOf(const QString& title, const QString& typed)
{
    const QStringList words = LauncherTextRanker::normalizeForRanking(typed).split(u' ');
    const QString spacedTitle = u' ' + LauncherTextRanker::normalizeForRanking(title);
    return words.size() > 1 && std::ranges::all_of(words, [&](const QString& word) {
        return CanonicalText::contains(spacedTitle, u' ' + word);
    });
}

}

std::optional<int> LauncherCommandMatcher::score(const LauncherQueryRoute& route, const CommandDescriptor& command)
{
    constexpr int scoreOfWords = 760; // as for a title that contains the query
    if (route.directCommandID)
        return command.id == *route.directCommandID ? std::optional(1000) : std::nullopt;
    const auto score = LauncherTextRanker::score(route.searchText, command.title, command.aliases, command.keywords);
    return score.value_or(0) < scoreOfWords && namesWordsOf(command.title, route.searchText) ? scoreOfWords : score;
}

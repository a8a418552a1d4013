#include "Queries/LauncherSources.h"

#include "Launcher/LauncherSearch.h"
#include "Launcher/SourceAnswer.h"
#include "Search/ApplicationUsageStore.h"

namespace {

// Among rows of all kinds. One that merely has a keyword stays below whatever is called so, unless it's pinned.
int boostAmongOthers(const ApplicationSearchMatch& match, int boost)
{
    if (match.isByChance)
        return 0;
    const bool isPinned = boost >= ApplicationUsageStore::rules.pinned;
    const bool isByName = match.baseScore > LauncherTextRanker::ofKeyword;
    return isPinned || isByName ? boost : std::min(boost, LauncherTextRanker::ofTitleStart - 1 - match.baseScore);
}

}

SourceQuery applicationQuery(const LauncherSearch& search, const LauncherServices& services)
{
    if (!search.asksFor(LauncherQueryScope::applications))
        return {};
    return [search, catalog = services.applicationCatalog, usage = services.applicationUsage](std::stop_token) {
        constexpr int offset = 170;
        constexpr qsizetype mostRows = 180;
        SourceAnswer answer;
        const bool isAmongOthers = search.route.scope == LauncherQueryScope::all;
        const auto boostOf = usage->scoreBoost(search.now);
        const QString& typed = search.route.searchText;
        // "ofice writer" is a typing mistake.
        const auto letters = typed.contains(u' ') ? LauncherTextRanker::Letters::inOrder : search.letters();
        // Of all of them, or what is pinned and used daily might come after Load More.
        for (const auto& match : catalog->search(typed, std::numeric_limits<qsizetype>::max(), letters)) {
            const int boost =
                isAmongOthers ? boostAmongOthers(match, boostOf(match.application.id)) : boostOf(match.application.id);
            answer.results.append({match, match.baseScore + offset + boost, usage->isHabit(boost)});
        }
        std::ranges::stable_sort(answer.results, std::greater(), &UnifiedLauncherResult::score);
        answer.results.resize(std::min({answer.results.size(), search.limit, mostRows}));
        return answer;
    };
}

#include "Queries/LauncherSources.h"

#include "Launcher/LauncherSearch.h"
#include "Launcher/SourceAnswer.h"
#include "Search/ApplicationUsageStore.h"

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
            int boost = boostOf(match.application.id);
            const bool isPinned = boost >= ApplicationUsageStore::rules.pinned;
            if (isAmongOthers && match.isByChance)
                boost = 0;
            else if (isAmongOthers && !isPinned && !match.isItsKind && match.baseScore <= LauncherTextRanker::ofKeyword)
                boost = std::min(boost, LauncherTextRanker::ofTitleStart - 1 - match.baseScore); // below what begins so
            const bool isHabit =
                usage->isHabit(boost) && (isPinned || match.baseScore >= LauncherTextRanker::ofWordStart);
            answer.results.append({match, match.baseScore + offset + boost, isHabit});
        }
        std::ranges::stable_sort(answer.results, std::greater(), &UnifiedLauncherResult::score);
        answer.results.resize(std::min({answer.results.size(), search.limit, mostRows}));
        return answer;
    };
}

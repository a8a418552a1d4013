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
        const auto boost = usage->scoreBoost(search.now);
        const QString& typed = search.route.searchText;
        // "ofice writer" is a typing mistake.
        const auto letters = typed.contains(u' ') ? LauncherTextRanker::Letters::inOrder : search.letters();
        // Of all of them, or what is pinned and used daily might come after Load More.
        for (const auto& match : catalog->search(typed, std::numeric_limits<qsizetype>::max(), letters))
            answer.results.append({match, match.baseScore + offset + boost(match.application.id)});
        std::ranges::stable_sort(answer.results, std::greater(), &UnifiedLauncherResult::score);
        answer.results.resize(std::min({answer.results.size(), search.limit, mostRows}));
        return answer;
    };
}

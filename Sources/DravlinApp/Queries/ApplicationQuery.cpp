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
        for (const auto& match : catalog->search(search.route.searchText, std::min(search.limit, mostRows)))
            answer.results.append({match, match.baseScore + offset + boost(match.application.id)});
        return answer;
    };
}

#include "Queries/LauncherSources.h"

SourceQuery utilityQuery(const LauncherSearch& search, const LauncherServices&)
{
    if (search.route.scope != LauncherQueryScope::utilities || search.isBrowsing())
        return {};
    return [search](std::stop_token) -> SourceAnswer {
        constexpr int score = 1420;
        try {
            return {{{DeveloperUtilityEngine::run(search.route.searchText, search.now), score}}};
        } catch (const Error<DeveloperUtilityError>&) { // not typed to its end yet
            return {};
        }
    };
}

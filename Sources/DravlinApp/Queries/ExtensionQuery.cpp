#include "Queries/LauncherSources.h"

#include "Catalogs/ExtensionCatalog.h"

SourceQuery extensionQuery(const LauncherSearch& search, const LauncherServices& services)
{
    const bool isAsked = search.asksFor(LauncherQueryScope::extensions) || search.asksFor(LauncherQueryScope::commands);
    if (!isAsked || !services.extensionCatalog)
        return {};
    return [search, catalog = services.extensionCatalog](std::stop_token) {
        constexpr int offset = 165;
        SourceAnswer answer;
        for (const auto& match : catalog->snapshot(search.now).search(search.route.searchText, search.limit))
            answer.results.append({CommandRequest{match.descriptor, match.invocationArgument}, match.score + offset});
        return answer;
    };
}

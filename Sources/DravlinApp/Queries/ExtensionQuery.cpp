#include "Queries/LauncherSources.h"

#include "Catalogs/ExtensionCatalog.h"
#include "Catalogs/SDKExtensionCatalog.h"

namespace {

template <typename Catalog>
SourceQuery queryOf(const std::shared_ptr<Catalog>& catalog, int offset, const LauncherSearch& search)
{
    const bool isAsked = search.asksFor(LauncherQueryScope::extensions) || search.asksFor(LauncherQueryScope::commands);
    if (!isAsked || !catalog)
        return {};
    return [search, catalog, offset](std::stop_token) {
        SourceAnswer answer;
        for (const auto& match : catalog->snapshot(search.now).search(search.route.searchText, search.limit))
            answer.results.append({CommandRequest{match.descriptor, match.invocationArgument}, match.score + offset});
        return answer;
    };
}

}

SourceQuery extensionQuery(const LauncherSearch& search, const LauncherServices& services)
{
    return queryOf(services.extensionCatalog, 165, search);
}

SourceQuery sdkExtensionQuery(const LauncherSearch& search, const LauncherServices& services)
{
    return queryOf(services.sdkExtensionCatalog, 175, search);
}

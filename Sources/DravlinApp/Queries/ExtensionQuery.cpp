#include "Queries/LauncherSources.h"

#include "Catalogs/ExtensionCatalog.h"
#include "Catalogs/SDKExtensionCatalog.h"
#include "Launcher/Unavailable.h"
#include "Queries/StoredRecords.h"

namespace {

template <typename Catalog>
SourceQuery queryOf(const std::shared_ptr<Catalog>& catalog, int offset, const LauncherSearch& search)
{
    if (!catalog)
        return withoutStore(search, LauncherQueryScope::extensions, Unavailable::extensions);
    if (!search.asksFor(LauncherQueryScope::extensions) && !search.asksFor(LauncherQueryScope::commands))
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

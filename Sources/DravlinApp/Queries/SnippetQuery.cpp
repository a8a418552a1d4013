#include "Queries/LauncherSources.h"

#include "Documents/ProductivityStore.h"
#include "Launcher/Unavailable.h"
#include "Queries/StoredRecords.h"

SourceQuery snippetQuery(const LauncherSearch& search, const LauncherServices& services)
{
    if (!services.productivityStore)
        return withoutStore(search, LauncherQueryScope::snippets, Unavailable::productivity);
    if (!search.asksFor(LauncherQueryScope::snippets))
        return {};
    return [search, store = services.productivityStore](std::stop_token) {
        constexpr int offset = 130;
        return scoredRows(
            store->searchIndex().snippets(search.route.searchText, search.targetBundleIdentifier, int(search.limit)),
            offset);
    };
}

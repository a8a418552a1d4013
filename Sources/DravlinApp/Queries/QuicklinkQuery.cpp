#include "Queries/LauncherSources.h"

#include "Documents/ProductivityStore.h"
#include "Launcher/Unavailable.h"
#include "Queries/StoredRecords.h"

SourceQuery quicklinkQuery(const LauncherSearch& search, const LauncherServices& services)
{
    if (!services.productivityStore)
        return withoutStore(search, LauncherQueryScope::quicklinks, Unavailable::productivity);
    if (!search.asksFor(LauncherQueryScope::quicklinks))
        return {};
    return [search, store = services.productivityStore](std::stop_token) {
        constexpr int offset = 135;
        return scoredRows(store->searchIndex().quicklinks(search.route.searchText, int(search.limit)), offset);
    };
}

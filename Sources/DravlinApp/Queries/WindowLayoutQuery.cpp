#include "Queries/LauncherSources.h"

#include "Documents/WindowLayoutStore.h"
#include "Launcher/Unavailable.h"
#include "Queries/StoredRecords.h"

SourceQuery windowLayoutQuery(const LauncherSearch& search, const LauncherServices& services)
{
    if (!services.windowLayoutStore)
        return withoutStore(search, LauncherQueryScope::windows, Unavailable::windowLayouts);
    if (!search.asksFor(LauncherQueryScope::windows))
        return {};
    return [search, store = services.windowLayoutStore](std::stop_token) {
        constexpr int offset = 155;
        return scoredRows(store->searchIndex().search(search.route.searchText, int(search.limit)), offset);
    };
}

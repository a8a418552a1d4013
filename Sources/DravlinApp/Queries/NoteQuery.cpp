#include "Queries/LauncherSources.h"

#include "Documents/WorkspaceStore.h"
#include "Launcher/Unavailable.h"
#include "Queries/StoredRecords.h"

SourceQuery noteQuery(const LauncherSearch& search, const LauncherServices& services)
{
    if (!services.workspaceStore)
        return withoutStore(search, LauncherQueryScope::notes, Unavailable::notes);
    if (!search.asksFor(LauncherQueryScope::notes))
        return {};
    return [search, store = services.workspaceStore](std::stop_token) {
        constexpr int offset = 140;
        return scoredRows(store->searchIndex().notes(search.route.searchText, int(search.limit)), offset);
    };
}

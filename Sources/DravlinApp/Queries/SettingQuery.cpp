#include "Queries/LauncherSources.h"

#include "Documents/WorkspaceStore.h"
#include "Launcher/Unavailable.h"
#include "Queries/StoredRecords.h"

SourceQuery settingQuery(const LauncherSearch& search, const LauncherServices& services)
{
    if (!services.workspaceStore)
        return withoutStore(search, LauncherQueryScope::settings, Unavailable::settings);
    if (!search.asksFor(LauncherQueryScope::settings))
        return {};
    return [search, store = services.workspaceStore](std::stop_token) {
        constexpr int offset = 110;
        const WorkspaceSearchIndex index = store->searchIndex();
        return scoredRows(index.settings(search.route.searchText, int(search.limit), search.letters()), offset);
    };
}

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
        constexpr int offset = 130, belowAll = -2000;
        const QString& text = search.route.searchText;
        const auto& target = search.targetBundleIdentifier;
        const ProductivitySearchIndex index = store->searchIndex();
        SourceAnswer answer = scoredRows(index.snippets(text, target, int(search.limit)), offset);
        if (search.route.scope == LauncherQueryScope::snippets) // the user may want to edit them
            answer.results += scoredRows(index.snippetsForOthers(text, target, int(search.limit)), belowAll).results;
        return answer;
    };
}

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
        const auto& target = search.targetBundleIdentifier;
        const QString& text = search.route.searchText;
        SourceAnswer answer = scoredRows(store->searchIndex().snippets(text, target, int(search.limit)), offset);
        if (search.route.scope != LauncherQueryScope::snippets)
            return answer;
        // Those for other applications come last. The user may want to edit them.
        constexpr int belowAll = -2000;
        for (const Snippet& snippet : store->snapshot().snippets) {
            if (!snippet.isAllowedIn(target)) {
                const QString& itsTarget = snippet.allowedBundleIdentifiers.first();
                answer.results +=
                    scoredRows(ProductivitySearchEngine::snippets({snippet}, text, itsTarget, 1), belowAll).results;
            }
        }
        return answer;
    };
}

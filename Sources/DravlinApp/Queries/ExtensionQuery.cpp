#include "Queries/LauncherSources.h"

#include "Catalogs/ExtensionCatalog.h"
#include "Catalogs/SDKExtensionCatalog.h"
#include "Launcher/Unavailable.h"
#include "Queries/StoredRecords.h"

using namespace Qt::StringLiterals;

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
        const auto snapshot = catalog->snapshot(search.now);
        for (const auto& match : snapshot.search(search.route.searchText, search.limit, search.letters()))
            answer.results.append({CommandRequest{match.descriptor, match.invocationArgument}, match.score + offset});
        if (answer.results.isEmpty() && !snapshot.quarantinedExtensionIDs.isEmpty()
            && search.route.scope == LauncherQueryScope::extensions)
            answer.notice = u"“Clear Extension Quarantine” brings back what failed repeatedly"_s;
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

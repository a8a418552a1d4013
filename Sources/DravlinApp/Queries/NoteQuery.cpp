#include "Queries/LauncherSources.h"

#include "Documents/WorkspaceStore.h"
#include "Launcher/Unavailable.h"
#include "Queries/StoredRecords.h"
#include "Queries/TypedSum.h"

SourceQuery noteQuery(const LauncherSearch& search, const LauncherServices& services)
{
    if (!services.workspaceStore)
        return withoutStore(search, LauncherQueryScope::notes, Unavailable::notes);
    if (!search.asksFor(LauncherQueryScope::notes))
        return {};
    return [search, store = services.workspaceStore, copies = services.storage](std::stop_token) {
        constexpr int offset = 140;
        QList<NoteMatch> matches = store->searchIndex().notes(search.route.searchText, int(search.limit));
        if (const auto sum = typedSum(search, copies.get()); sum && sum->hasPrice())
            matches.removeIf(
                [&sum](const NoteMatch& match) { return !sum->isIn(match.note.title) && !sum->isIn(match.note.body); });
        return scoredRows(matches, offset);
    };
}

#pragma once

#include "Commands/DravlinShortcutCatalog.h"
#include "Commands/LauncherQueryRouter.h"

// The ways that lead to the calendar and to the contacts window: a prefix in the launcher, and keys.
namespace AgendaEntrances {

inline bool routes(const QString& typed, LauncherQueryScope scope, const CommandID& command, const QString& searchText)
{
    const LauncherQueryRoute route = LauncherQueryRouter::route(typed);
    return route.scope == scope && route.directCommandID == command && route.searchText == searchText;
}

inline bool hasShortcuts(const QStringList& ids)
{
    return std::ranges::all_of(ids, [](const QString& id) {
        return std::ranges::count(DravlinShortcutCatalog::all(), id, &DravlinShortcutDescriptor::id) > 0;
    });
}

}

#pragma once

#include "Base/Date.h"
#include "Commands/LauncherQueryRouter.h"
#include "Ranking/LauncherTextRanker.h"
#include "System/NumberFormat.h"
#include "Workspace/WorkspacePreferences.h"

// One search of the launcher, as every source gets it.
struct LauncherSearch {
    static constexpr qsizetype maximumLimit = 500;

    LauncherQueryRoute route;
    qsizetype limit = maximumLimit; // of the rows wanted in all
    WorkspacePreferences preferences = {};
    Date now = currentDate();
    std::optional<QString> targetBundleIdentifier = std::nullopt; // the application that the user came from
    DecimalSign decimalSign = usualDecimalSign();

    // Nothing to look for: the sources list what they have.
    bool isBrowsing() const { return route.normalizedSearchText.isEmpty(); }
    // The empty launcher lists the clipboard history alone.
    bool asksFor(LauncherQueryScope family) const
    {
        return isBrowsing() ? route.scope == family : route.includes(family);
    }
    // For what acts at once: whoever looks for everything by "wifi" wants no window moved.
    LauncherTextRanker::Letters letters() const
    {
        using enum LauncherTextRanker::Letters;
        return route.scope == LauncherQueryScope::all ? abbreviating : inOrder;
    }
};

#pragma once

#include "Base/Date.h"
#include "Commands/LauncherQueryRouter.h"
#include "Workspace/WorkspacePreferences.h"

// One search of the launcher, as every source gets it.
struct LauncherSearch {
    static constexpr qsizetype maximumLimit = 500;

    LauncherQueryRoute route;
    qsizetype limit = maximumLimit; // of the rows wanted in all
    WorkspacePreferences preferences = {};
    Date now = currentDate();

    // Nothing to look for: the sources list what they have.
    bool isBrowsing() const { return route.normalizedSearchText.isEmpty(); }
};

#pragma once

#include "Launcher/UnifiedLauncherResult.h"

// What one source found, with the scores that it gave. Its own order decides among rows with equal ones.
struct SourceAnswer {
    QList<UnifiedLauncherResult> results = {};
    // Only from a source that has cut the page itself. Then all of its rows are listed, however many were asked for.
    std::optional<bool> hasMore = std::nullopt;
    // Why there are no rows, or not all. The status line shows it unless it tells of an action.
    std::optional<QString> notice = std::nullopt;
};

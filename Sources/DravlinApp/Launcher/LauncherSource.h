#pragma once

#include "Launcher/LauncherSearch.h"
#include "Launcher/LauncherServices.h"
#include "Launcher/UnifiedLauncherResult.h"

#include <functional>
#include <stop_token>

// What one source found, with the scores that it gave. Its own order decides among rows with equal ones.
struct SourceAnswer {
    QList<UnifiedLauncherResult> results = {};
    // Only from a source that has cut the page itself. Then all of its rows are listed, however many were asked for.
    std::optional<bool> hasMore = std::nullopt;
    // Why there are no rows, or not all. The status line shows it unless it tells of an action.
    std::optional<QString> notice = std::nullopt;
};

// Runs in the background, beside those of the other sources. When it throws, only its own rows are missing.
using SourceQuery = std::function<SourceAnswer(std::stop_token)>;

// A source of rows. It is asked on the main thread, and gives no query where it has nothing to say to the search.
using LauncherSource = SourceQuery (*)(const LauncherSearch&, const LauncherServices&);

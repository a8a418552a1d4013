#pragma once

#include "Launcher/UnifiedLauncherResult.h"
#include "Rows/LauncherAction.h"
#include "Rows/LauncherRow.h"

class LauncherContext;
struct LauncherServices;

// What a result of whatever kind shows and does.

LauncherMarks launcherMarks(const UnifiedLauncherResult& result, const LauncherServices& services);
LauncherRow launcherRow(const UnifiedLauncherResult& result, LauncherMarks marks, Date now);
LauncherMenu launcherMenu(const UnifiedLauncherResult& result, LauncherMarks marks);

// What became of it stands in the status line, unless the launcher goes. An action that the row lacks does nothing.
void performAction(LauncherAction action, const UnifiedLauncherResult& result, LauncherContext& launcher);

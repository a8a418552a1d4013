#pragma once

#include "Launcher/UnifiedLauncherModel.h"

// Both tell in the status line that they have begun, and how it went.
void addFileSearchRoots(UnifiedLauncherModel& model, const QStringList& folders);
void refreshFileIndex(UnifiedLauncherModel& model);

#pragma once

#include "Launcher/UnifiedLauncherModel.h"

// What file search looks in. Each of these works in the background, and tells in the status line that it has begun and
// how it went. A window that offers it gets the same sentence at the end, and answers whether the user sees it there.
using SearchFolderAnswer = std::function<bool(const QString& outcome)>;

void addFileSearchRoots(UnifiedLauncherModel& model, const QStringList& folders, const SearchFolderAnswer& answer = {});
void removeFileSearchRoot(UnifiedLauncherModel& model, const QString& folder, const SearchFolderAnswer& answer = {});
void refreshFileIndex(UnifiedLauncherModel& model, const SearchFolderAnswer& answer = {});

#pragma once

#include "Actions/LauncherContext.h"
#include "Productivity/Quicklink.h"
#include "Productivity/Snippet.h"

// Each opens the form of that record, or of a new one, and saves what it gives.
void editQuicklink(LauncherContext& launcher, const std::optional<Quicklink>& quicklink);
void editSnippet(LauncherContext& launcher, const std::optional<Snippet>& snippet);

// For records of rows, whose store is there. They tell in the status line how it went.
void saveQuicklink(UnifiedLauncherModel& model, const Quicklink& quicklink, const Quicklink& before);
void saveSnippet(UnifiedLauncherModel& model, const Snippet& snippet, const Snippet& before);
void confirmDeleteQuicklink(LauncherContext& launcher, const Quicklink& quicklink);
void confirmDeleteSnippet(LauncherContext& launcher, const Snippet& snippet);

#pragma once

#include "Launcher/UnifiedLauncherModel.h"
#include "Workspace/SettingEntry.h"

// Both change the model's preferences at once, store them in the background, and tell in the status line how it went.
// Where they can't be stored, the model gets back those that are.

// What a setting's row does to its preference. A step that opens something changes nothing.
void applyWorkspaceSetting(UnifiedLauncherModel& model, const WorkspaceSettingAction& action);

// For a window that edits them all. It hears of a failure too, and answers whether the user sees it there.
void replaceWorkspacePreferences(UnifiedLauncherModel& model, const WorkspacePreferences& preferences,
    const std::function<bool(const QString& failure)>& failed = {});

// After others may have changed what is stored. What the user has changed since waits until it is stored too.
void followStoredPreferences(UnifiedLauncherModel& model);

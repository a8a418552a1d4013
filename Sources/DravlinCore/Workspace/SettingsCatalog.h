#pragma once

#include "Workspace/SettingEntry.h"

struct WorkspacePreferences;

// What choosing a setting does besides giving a preference a value.
enum class WorkspaceSettingStep {
    toggleResultTypeBadges,
    toggleDestructiveConfirmation,
    toggleHideLauncherWhenOpeningToolWindows,
    toggleAlwaysShowClipboardFavorites,
    openClipboardFiles,
    openSettings,
    openPermissions,
    openShortcuts,
    exportUserData,
    importUserData,
    openAIProviders
};

namespace SettingsCatalog {

// Always the same entries in the same order; their titles and marks follow the preferences.
QList<SettingEntry> entries(const WorkspacePreferences& preferences);

}

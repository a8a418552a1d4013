#pragma once

#include "Workspace/WorkspacePreferences.h"

#include <QStringList>

#include <variant>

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

// What choosing a setting does: the preference of this type takes the value, or the step is done.
using WorkspaceSettingAction = std::variant<DravlinThemePreference, DravlinAccentPreference, LauncherResultDensity,
    WorkspacePreferences::LauncherOpacity, ClipboardFavoriteOrdering, WorkspaceSettingStep>;

// A setting as the launcher finds it by name.
struct SettingEntry {
    QString id;
    QString title;
    QString subtitle;
    QString iconName;
    QStringList aliases;
    QStringList keywords;
    bool selected = false; // shows the present value of a preference
    WorkspaceSettingAction action;
    QString valueWord = {}; // what tells this choice from the others of its preference: "dark"

    bool operator==(const SettingEntry&) const = default;
};

namespace SettingsCatalog {

// Always the same entries in the same order; their titles and marks follow the preferences.
QList<SettingEntry> entries(const WorkspacePreferences& preferences);

}

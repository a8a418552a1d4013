#pragma once

#include "Workspace/LauncherOpacity.h"

#include <QStringList>

#include <variant>

enum class ClipboardFavoriteOrdering;
enum class DravlinAccentPreference;
enum class DravlinThemePreference;
enum class LauncherResultDensity;
enum class WorkspaceSettingStep;

// What choosing a setting does: the preference of this type takes the value, or the step is done.
using WorkspaceSettingAction = std::variant<DravlinThemePreference, DravlinAccentPreference, LauncherResultDensity,
    LauncherOpacity, ClipboardFavoriteOrdering, WorkspaceSettingStep>;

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

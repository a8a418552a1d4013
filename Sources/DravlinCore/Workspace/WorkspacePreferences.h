#pragma once

#include "Workspace/LauncherOpacity.h"

enum class DravlinThemePreference { system, light, dark };
enum class DravlinAccentPreference { system, blue, purple, green, orange };
enum class LauncherResultDensity { comfortable, compact };
enum class ClipboardFavoriteOrdering { chronological, prioritized };

// What people read for each choice: "Keep by date".
QString displayName(DravlinThemePreference theme);
QString displayName(DravlinAccentPreference accent);
QString displayName(LauncherResultDensity density);
QString displayName(ClipboardFavoriteOrdering ordering);

// The user's settings. A stored document may lack some of them, so that older ones can still be read.
struct WorkspacePreferences {
    DravlinThemePreference theme = DravlinThemePreference::system;
    DravlinAccentPreference accent = DravlinAccentPreference::system;
    LauncherResultDensity resultDensity = LauncherResultDensity::comfortable;
    bool showResultTypeBadges = true;
    bool confirmDestructiveActions = true;
    LauncherOpacity launcherOpacity = 0.96;
    bool hideLauncherWhenOpeningToolWindows = true;
    ClipboardFavoriteOrdering clipboardFavoriteOrdering = ClipboardFavoriteOrdering::chronological;
    bool alwaysShowClipboardFavorites = true;

    static constexpr auto jsonFields()
    {
        using Self = WorkspacePreferences;
        constexpr auto keepDefault = Json::IfMissing::keepDefault;
        return std::tuple(Json::Field("theme", &Self::theme, keepDefault),
            Json::Field("accent", &Self::accent, keepDefault),
            Json::Field("resultDensity", &Self::resultDensity, keepDefault),
            Json::Field("showResultTypeBadges", &Self::showResultTypeBadges, keepDefault),
            Json::Field("confirmDestructiveActions", &Self::confirmDestructiveActions, keepDefault),
            Json::Field("launcherOpacity", &Self::launcherOpacity, keepDefault),
            Json::Field("hideLauncherWhenOpeningToolWindows", &Self::hideLauncherWhenOpeningToolWindows, keepDefault),
            Json::Field("clipboardFavoriteOrdering", &Self::clipboardFavoriteOrdering, keepDefault),
            Json::Field("alwaysShowClipboardFavorites", &Self::alwaysShowClipboardFavorites, keepDefault));
    }
    bool operator==(const WorkspacePreferences&) const = default;
};

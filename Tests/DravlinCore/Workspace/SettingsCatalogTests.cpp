#include "Workspace/SettingsCatalog.h"

#include "Support/Testing.h"
#include "Workspace/WorkspacePreferences.h"

using namespace Qt::StringLiterals;

namespace {

SettingEntry entry(const QString& id, const WorkspacePreferences& preferences)
{
    for (const SettingEntry& entry : SettingsCatalog::entries(preferences)) {
        if (entry.id == id)
            return entry;
    }
    ADD_FAILURE() << id.toStdString() << " is missing";
    return {};
}

}

TEST(SettingsCatalogTests, listsTheSameSettingsInTheSameOrder)
{
    const QStringList expected = {u"appearance.theme.system"_s, u"appearance.theme.light"_s, u"appearance.theme.dark"_s,
        u"appearance.accent.system"_s, u"appearance.accent.blue"_s, u"appearance.accent.purple"_s,
        u"appearance.accent.green"_s, u"appearance.accent.orange"_s, u"launcher.density.comfortable"_s,
        u"launcher.density.compact"_s, u"launcher.type-badges"_s, u"safety.confirm-destructive"_s,
        u"appearance.opacity"_s, u"behavior.tool-windows"_s, u"clipboard.favorites-visible"_s,
        u"clipboard.favorite-ordering.chronological"_s, u"clipboard.favorite-ordering.prioritized"_s,
        u"files.search-locations"_s, u"privacy.permissions"_s, u"settings.shortcuts"_s, u"settings.open"_s,
        u"ai.providers"_s, u"data.export"_s, u"data.import"_s};
    const WorkspacePreferences changed = {.theme = DravlinThemePreference::dark, .showResultTypeBadges = false};
    for (const WorkspacePreferences& preferences : {WorkspacePreferences(), changed}) {
        QStringList ids;
        for (const SettingEntry& entry : SettingsCatalog::entries(preferences))
            ids.append(entry.id);
        EXPECT_EQ(ids, expected);
    }
}

TEST(SettingsCatalogTests, showsThePresentState)
{
    const WorkspacePreferences defaults;
    const WorkspacePreferences changed = {.theme = DravlinThemePreference::dark,
        .showResultTypeBadges = false,
        .confirmDestructiveActions = false,
        .launcherOpacity = 0.8,
        .hideLauncherWhenOpeningToolWindows = false,
        .clipboardFavoriteOrdering = ClipboardFavoriteOrdering::prioritized,
        .alwaysShowClipboardFavorites = false};

    struct Case {
        QString id;
        QString title, titleWhenChanged;
        bool selected, selectedWhenChanged;
    };
    const Case cases[] = {
        {u"appearance.theme.system"_s, u"Theme: System"_s, u"Theme: System"_s, true, false},
        {u"appearance.theme.dark"_s, u"Theme: Dark"_s, u"Theme: Dark"_s, false, true},
        {u"clipboard.favorite-ordering.prioritized"_s, u"Favorite Ordering: Boost favorites"_s,
            u"Favorite Ordering: Boost favorites"_s, false, true},
        {u"launcher.type-badges"_s, u"Hide Result Type Badges"_s, u"Show Result Type Badges"_s, true, false},
        {u"safety.confirm-destructive"_s, u"Disable Delete Confirmations"_s, u"Enable Delete Confirmations"_s, true,
            false},
        {u"behavior.tool-windows"_s, u"Tool Windows: Hide Launcher"_s, u"Tool Windows: Keep Launcher Visible"_s, true,
            false},
        {u"clipboard.favorites-visible"_s, u"Favorites: Always Visible"_s, u"Favorites: Follow Pagination"_s, true,
            false},
        // cut, not rounded: 1 - 0.8 is a little less than 0.2
        {u"appearance.opacity"_s, u"Launcher Transparency: 4%"_s, u"Launcher Transparency: 19%"_s, false, false},
    };
    for (const auto& [id, title, titleWhenChanged, selected, selectedWhenChanged] : cases) {
        const SettingEntry before = entry(id, defaults);
        const SettingEntry after = entry(id, changed);
        EXPECT_EQ(before.title, title);
        EXPECT_EQ(after.title, titleWhenChanged);
        EXPECT_EQ(before.selected, selected) << id.toStdString();
        EXPECT_EQ(after.selected, selectedWhenChanged) << id.toStdString();
    }

    const SettingEntry dark = entry(u"appearance.theme.dark"_s, changed);
    EXPECT_EQ(dark.subtitle, u"Current appearance"_s);
    EXPECT_EQ(dark.action, WorkspaceSettingAction(DravlinThemePreference::dark));
    EXPECT_EQ(dark.aliases, QStringList({u"Dark"_s, u"appearance"_s, u"color scheme"_s}));
}

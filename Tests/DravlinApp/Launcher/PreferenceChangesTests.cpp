#include "Launcher/PreferenceChanges.h"

#include "DravlinApp/Actions/RecordTesting.h"
#include "Rows/LauncherRows.h"
#include "Workspace/SettingsCatalog.h"

using namespace Qt::StringLiterals;

namespace {

class PreferenceChangesTests : public RecordTesting {
protected:
    // Each change tells of itself at once, and again when it is on the disk.
    testing::AssertionResult endsWith(const QString& message)
    {
        model.setStatusMessage({});
        return launcher.says(message);
    }

    static WorkspacePreferences afterRestart() { return TestLauncher(openServices()).model().workspacePreferences(); }
};

}

TEST_F(PreferenceChangesTests, applyWhatARowStandsForAndKeepItForTheNextStart)
{
    struct Case {
        QString typed, said;
        WorkspacePreferences preferences;
    };
    const Case cases[] = {
        {u"dark theme"_s, u"Theme changed to Dark"_s, {.theme = DravlinThemePreference::dark}},
        {u"accent green"_s, u"Accent changed to Green"_s, {.accent = DravlinAccentPreference::green}},
        {u"density compact"_s, u"Result density changed to Compact"_s,
            {.resultDensity = LauncherResultDensity::compact}},
        {u"boost favorites"_s, u"Favorites receive a ranking boost"_s,
            {.clipboardFavoriteOrdering = ClipboardFavoriteOrdering::prioritized}},
        {u"badges"_s, u"Result type badges hidden"_s, {.showResultTypeBadges = false}},
        {u"confirm delete"_s, u"Delete confirmations disabled"_s, {.confirmDestructiveActions = false}},
        {u"tool windows"_s, u"Launcher will remain visible behind tool windows"_s,
            {.hideLauncherWhenOpeningToolWindows = false}},
        {u"load more"_s, u"Favorites now follow clipboard pagination"_s, {.alwaysShowClipboardFavorites = false}},
    };
    for (const auto& [typed, said, preferences] : cases) {
        const UnifiedLauncherResult row = rowFor("settings: "_L1 + typed);
        performAction(LauncherAction::primary, row, launcher);
        EXPECT_EQ(model.workspacePreferences(), preferences) << typed.toStdString();
        EXPECT_EQ(model.statusMessage(), said);
        ASSERT_TRUE(endsWith(said));
        EXPECT_EQ(afterRestart(), preferences);
        EXPECT_EQ(model.selectedResultID(), row.id());
        EXPECT_NE(
            model.selectedResult()->as<WorkspaceSettingMatch>()->selected, row.as<WorkspaceSettingMatch>()->selected);

        replaceWorkspacePreferences(model, {});
        ASSERT_TRUE(endsWith(u"Settings updated"_s));
    }
}

TEST_F(PreferenceChangesTests, storeTheLastOfManyInQuickSuccession)
{
    for (int percent = 100; percent >= 50; --percent)
        applyWorkspaceSetting(model, LauncherOpacity(percent / 100.0));
    applyWorkspaceSetting(model, DravlinThemePreference::light);
    ASSERT_TRUE(endsWith(u"Theme changed to Light"_s));
    EXPECT_EQ(afterRestart(), (WorkspacePreferences{.theme = DravlinThemePreference::light, .launcherOpacity = 0.72}));
}

TEST_F(PreferenceChangesTests, leaveAloneWhatASyncHasBrought)
{
    WorkspaceStore elsewhere(WorkspaceStorePaths::applicationSupport());
    elsewhere.setPreferences({.theme = DravlinThemePreference::dark, .showResultTypeBadges = false});
    applyWorkspaceSetting(model, WorkspaceSettingStep::toggleResultTypeBadges);
    applyWorkspaceSetting(model, WorkspaceSettingStep::toggleResultTypeBadges);
    applyWorkspaceSetting(model, DravlinAccentPreference::green);
    ASSERT_TRUE(endsWith(u"Accent changed to Green"_s));
    const WorkspacePreferences both = {.theme = DravlinThemePreference::dark, .accent = DravlinAccentPreference::green};
    EXPECT_EQ(afterRestart(), both);
    EXPECT_EQ(model.workspacePreferences(), both);
}

TEST_F(PreferenceChangesTests, goBackToWhatIsStoredWhenSavingFails)
{
    const WorkspacePreferences stored = {.accent = DravlinAccentPreference::orange};
    replaceWorkspacePreferences(model, stored);
    ASSERT_TRUE(endsWith(u"Settings updated"_s));
    const QString reason = preventWriting<WorkspaceStore>();

    applyWorkspaceSetting(model, DravlinThemePreference::dark);
    EXPECT_TRUE(launcher.says(u"Setting could not be saved."_s + reason));
    EXPECT_EQ(model.workspacePreferences(), stored);

    QString heard;
    replaceWorkspacePreferences(model, {}, [&](const QString& failure) {
        heard = failure;
        return true;
    });
    EXPECT_TRUE(launcher.says(u"Settings could not be saved."_s + reason));
    EXPECT_EQ(heard, u"Settings could not be saved."_s + reason);
    EXPECT_EQ(model.workspacePreferences(), stored);
}

#include "Rows/RowKinds.h"

#include "Actions/CommandDispatch.h"
#include "Commands/LauncherQueryRouter.h"
#include "Desktop/DesktopWords.h"
#include "Launcher/PreferenceChanges.h"
#include "Look/Alert.h"
#include "Workspace/SettingsCatalog.h"
#include "Workspace/WorkspacePreferences.h"

using namespace Qt::StringLiterals;

namespace {

// The settings that change no preference, but lead where a command leads.
constexpr std::pair<WorkspaceSettingStep, QLatin1StringView> commands[] = {
    {WorkspaceSettingStep::openClipboardFiles, "launcher.manage-search-locations"_L1},
    {WorkspaceSettingStep::openSettings, "launcher.open-settings"_L1},
    {WorkspaceSettingStep::openPermissions, "launcher.open-permissions"_L1},
    {WorkspaceSettingStep::openShortcuts, "launcher.open-shortcuts"_L1},
    {WorkspaceSettingStep::exportUserData, "workspace.export"_L1},
    {WorkspaceSettingStep::importUserData, "workspace.import"_L1},
    {WorkspaceSettingStep::openAIProviders, "ai.configure-providers"_L1},
};

// Among everything else, a few letters of another word and Return find it. What is deleted unasked is gone for good.
bool isMaybeAMistake(UnifiedLauncherModel& model, const WorkspaceSettingAction& action)
{
    return action == WorkspaceSettingAction(WorkspaceSettingStep::toggleDestructiveConfirmation)
        && model.workspacePreferences().confirmDestructiveActions && model.scope() != LauncherQueryScope::settings;
}

void performWorkspaceSetting(LauncherContext& launcher, const WorkspaceSettingAction& action)
{
    for (const auto& [step, command] : commands) {
        if (action == WorkspaceSettingAction(step))
            return performCommand(launcher, CommandID{command});
    }
    const auto apply = [&model = launcher.model(), action] { applyWorkspaceSetting(model, action); };
    if (!isMaybeAMistake(launcher.model(), action))
        return apply();
    Alert::open(&launcher.window(),
        {.title = u"Disable Delete Confirmations?"_s,
            .text = u"From then on, Dravlin deletes without asking."_s,
            .buttons = {{u"Cancel"_s}, {u"Disable"_s, apply}}});
}

}

LauncherRow RowKinds::row(const WorkspaceSettingMatch& setting, LauncherMarks, Date)
{
    QList<LauncherBadge> badges;
    if (setting.selected)
        badges.append({u"checkmark.circle.fill"_s, u"Selected setting"_s});
    return {
        .symbol = setting.iconName,
        .title = desktopWords(setting.title),
        .badges = badges,
        .subtitle = desktopWords(setting.subtitle),
        .kind = u"Setting"_s,
        .actionSymbol = u"checkmark.circle"_s,
        .hint = u"Applies this Dravlin setting"_s,
    };
}

LauncherMenu RowKinds::menu(const WorkspaceSettingMatch& setting, LauncherMarks)
{
    const bool isLook = std::holds_alternative<DravlinThemePreference>(setting.action)
        || std::holds_alternative<DravlinAccentPreference>(setting.action)
        || std::holds_alternative<LauncherResultDensity>(setting.action);
    const LauncherMenuEntry apply = {.title = setting.selected ? u"Selected"_s : u"Apply"_s,
        .action = LauncherAction::applySetting,
        .isEnabled = !(setting.selected && isLook)};
    return {{apply}};
}

void RowKinds::perform(LauncherAction action, const WorkspaceSettingMatch& setting, LauncherContext& launcher)
{
    if (action == LauncherAction::primary || action == LauncherAction::applySetting)
        performWorkspaceSetting(launcher, setting.action);
}

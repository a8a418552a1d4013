#include "Actions/CommandTables.h"

#include "Actions/Attempt.h"
#include "Actions/CommandDispatch.h"
#include "Applications/Launch.h"
#include "Integrations/LaunchAtLoginService.h"
#include "Look/Windows.h"
#include "Settings/AboutPanelController.h"
#include "Settings/DravlinSettingsController.h"

using namespace Qt::StringLiterals;

namespace {

template <DravlinSettingsController::Tab tab>
void openSettingsWindow(LauncherContext& launcher, const CommandRequest&)
{
    launcher.prepareForDedicatedToolWindow();
    const auto perform = [&launcher](const CommandID& command) { performCommand(launcher, command); };
    launcher.kept<DravlinSettingsController>("settings"_L1, launcher.model(), LaunchAtLoginService::shared(), perform)
        .show(tab);
}

// The desktops have no page for what Dravlin needs, so their settings open as a whole.
void openDesktopSettings(LauncherContext& launcher, const CommandRequest&)
{
    const auto uncover = [&launcher, asked = launcher.model().occasion()] {
        if (!asked.isOver())
            launcher.hide();
    };
    attempt(launcher, u"Settings could not be opened."_s, Launch::desktopSettings, uncover);
}

void showAbout(LauncherContext& launcher, const CommandRequest&)
{
    launcher.hide();
    auto& about = launcher.kept<QPointer<Alert>>("about"_L1);
    if (about)
        presentWindow(*about);
    else
        about = AboutPanelController::show();
}

}

CommandTable settingsCommands()
{
    using enum DravlinSettingsController::Tab;
    return {
        {"launcher.open-settings"_L1, openSettingsWindow<general>},
        {"launcher.open-shortcuts"_L1, openSettingsWindow<shortcuts>},
        {"launcher.open-permissions"_L1, openSettingsWindow<permissions>},
        {"launcher.manage-search-locations"_L1, openSettingsWindow<clipboardFiles>},
        {"launcher.open-accessibility"_L1, openDesktopSettings},
        {"window.open-accessibility"_L1, openDesktopSettings},
        {"launcher.show-about"_L1, showAbout},
    };
}

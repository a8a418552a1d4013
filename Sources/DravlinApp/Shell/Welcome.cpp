#include "Shell/Welcome.h"

#include "Actions/CommandDispatch.h"
#include "Panel/LauncherPanelController.h"
#include "Settings/FirstRunExperienceController.h"

using namespace Qt::StringLiterals;

void showWelcome(LauncherPanelController& launcher)
{
    const std::function<void()> openLauncher = [&launcher] { launcher.show(); };
    const std::function<void()> reviewPermissions = [&launcher] {
        performCommand(launcher, CommandID{u"launcher.open-permissions"_s});
    };
    launcher
        .kept<FirstRunExperienceController>("welcome"_L1, FirstRunExperienceStore(), openLauncher, reviewPermissions)
        .show();
}

void welcomeNewUser(LauncherPanelController& launcher)
{
    if (FirstRunExperienceStore().shouldPresent())
        QMetaObject::invokeMethod(
            &launcher, [&launcher] { showWelcome(launcher); }, Qt::QueuedConnection);
}

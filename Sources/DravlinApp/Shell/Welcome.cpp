#include "Shell/Welcome.h"

#include "Actions/CommandDispatch.h"
#include "Look/Alert.h"
#include "Panel/LauncherPanelController.h"
#include "Settings/FirstRunExperienceController.h"

using namespace Qt::StringLiterals;

namespace {

FirstRunExperienceController& welcome(LauncherPanelController& launcher)
{
    const std::function<void()> openLauncher = [&launcher] { launcher.show(); };
    const std::function<void()> reviewPermissions = [&launcher] {
        performCommand(launcher, CommandID{u"launcher.open-permissions"_s});
    };
    return launcher.kept<FirstRunExperienceController>(
        "welcome"_L1, FirstRunExperienceStore(), openLauncher, reviewPermissions);
}

// The launcher makes way. What it had to say, such as that its key is taken, would go with it.
void welcomeInPlaceOf(LauncherPanelController& launcher)
{
    const std::optional<QString> message = launcher.model().statusMessage();
    showWelcome(launcher);
    if (message)
        Alert::open(&welcome(launcher), {.title = *message});
}

}

void showWelcome(LauncherPanelController& launcher)
{
    launcher.prepareForDedicatedToolWindow();
    welcome(launcher).show();
}

void welcomeNewUser(LauncherPanelController& launcher)
{
    if (FirstRunExperienceStore().shouldPresent())
        QMetaObject::invokeMethod(
            &launcher, [&launcher] { welcomeInPlaceOf(launcher); }, Qt::QueuedConnection);
}

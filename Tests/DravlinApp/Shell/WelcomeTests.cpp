#include "Shell/Welcome.h"

#include "DravlinApp/Dialogs.h"
#include "DravlinApp/OpenPage.h"
#include "Launcher/Errand.h"
#include "Panel/LauncherPanelController.h"

using namespace Qt::StringLiterals;

TEST(WelcomeTests, comesInPlaceOfTheLauncherAndTellsWhatThatHadToSay)
{
    LauncherPanelController launcher{LauncherServices()};
    const QString message = u"Notes are unavailable."_s;
    launcher.errand().tell(message);
    welcomeNewUser(launcher);
    OpenDialog(message).press(u"OK"_s);
    EXPECT_FALSE(launcher.window().isVisible()) << "it would cover the welcome";
    const OpenPage welcome(u"Welcome to Dravlin"_s);
    EXPECT_TRUE(welcome.page().isVisible());
    welcome.button(u"Open Launcher"_s).click();
    EXPECT_TRUE(launcher.window().isVisible());
}

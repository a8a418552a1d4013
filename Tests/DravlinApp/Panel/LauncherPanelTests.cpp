#include "Panel/LauncherPanel.h"

#include "Panel/LauncherPanelController.h"
#include "Support/Testing.h"

#include <QScreen>

TEST(LauncherPanelTests, fitsOnASmallScreen)
{
    LauncherPanelController launcher{LauncherServices()};
    const int fullWidth = launcher.window().width();
    launcher.show();
    const QRect screen = launcher.window().screen()->availableGeometry();
    ASSERT_LT(screen.width(), fullWidth);
    EXPECT_EQ(launcher.window().geometry() & screen, launcher.window().geometry());
}

#include "Panel/LauncherPanel.h"

#include "Look/Page.h"
#include "Panel/LauncherPanelController.h"
#include "Support/Testing.h"

#include <QAccessible>
#include <QScreen>

using namespace Qt::StringLiterals;

TEST(LauncherPanelTests, fitsOnASmallScreen)
{
    LauncherPanelController launcher{LauncherServices()};
    const int fullWidth = launcher.window().width();
    launcher.show();
    const QRect screen = launcher.window().screen()->availableGeometry();
    ASSERT_LT(screen.width(), fullWidth);
    EXPECT_EQ(launcher.window().geometry() & screen, launcher.window().geometry());
}

// GNOME's magnifier follows the keyboard in nothing else, as in what Qt calls a tool window by itself.
TEST(LauncherPanelTests, isAWindowForTheMagnifierAsPagesAre)
{
    LauncherPanelController launcher{LauncherServices()};
    Page page({.title = u"Extensions"_s, .size = {200, 200}});
    for (QWidget* const window : {static_cast<QWidget*>(&launcher.window()), static_cast<QWidget*>(&page)})
        EXPECT_EQ(QAccessible::queryAccessibleInterface(window)->role(), QAccessible::Window);
}

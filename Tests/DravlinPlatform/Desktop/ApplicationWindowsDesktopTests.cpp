#include "Desktop/ApplicationWindows.h"

#include "Support/WindowProperties.h"

#include <gtest/gtest.h>

// As under GNOME while a native window of a Wayland desktop has the keyboard.
TEST(ApplicationWindowsDesktopTests, countNoWindowOfTheWindowManagersAsActive)
{
    X11::Connection connection;
    const auto itsOwn = connection.number(connection.root(), "_NET_SUPPORTING_WM_CHECK");
    setNumbers(connection.root(), "_NET_ACTIVE_WINDOW", {itsOwn.value()});
    ASSERT_EQ(connection.number(connection.root(), "_NET_ACTIVE_WINDOW"), itsOwn);
    EXPECT_FALSE(ApplicationWindows::active());
}

#include "Desktop/WindowChanges.h"

#include "Support/Programs.h"
#include "Support/WindowProperties.h"

#include <QGuiApplication>
#include <QRasterWindow>

#include <gtest/gtest.h>

TEST(WindowChangesDesktopTests, keepQtFromMinimizingAWindowThatHasNoFrameYet)
{
    qputenv("XDG_CURRENT_DESKTOP", "GNOME");
    X11::Connection connection;
    const auto active = [&] { return connection.number(connection.root(), "_NET_ACTIVE_WINDOW").value_or(0); };
    const auto setAtoms = [&](WId window, const QByteArray& name, const QList<quint32>& atoms) {
        setProperty(window, name, XCB_ATOM_ATOM, 32,
            {reinterpret_cast<const char*>(atoms.constData()), atoms.size() * qsizetype(sizeof(quint32))});
    };
    QRasterWindow window;
    window.show();
    ASSERT_TRUE(comesTrue([&] { return active() == window.winId(); }));
    const auto becomeIcon = [&] {
        constexpr quint32 icon[] = {3, XCB_WINDOW_NONE};
        setProperty(window.winId(), "WM_STATE", connection.atom("WM_STATE"), 32,
            {reinterpret_cast<const char*>(icon), sizeof icon});
    };
    // After some logins, Qt finds there that a minimized window has no other sign.
    setAtoms(connection.root(), "_NET_SUPPORTED", {});

    bool hasHeard = false;
    QObject object;
    whenWindowsChange(
        object, [&] { hasHeard = true; }, [](quint32) { return false; });
    becomeIcon();
    setNumbers(connection.root(), "_NET_ACTIVE_WINDOW", {active()}); // so that we hear when Qt has come so far
    ASSERT_TRUE(comesTrue([&] { return hasHeard; }));
    QCoreApplication::processEvents();
    EXPECT_EQ(window.windowStates(), Qt::WindowNoState);

    setAtoms(window.winId(), "_NET_WM_STATE", {connection.atom("_NET_WM_STATE_HIDDEN")});
    becomeIcon();
    EXPECT_TRUE(comesTrue([&] { return window.windowStates() == Qt::WindowMinimized; }));
}

#include <gtest/gtest.h>

#include <QDir>
#include <QTemporaryDir>

#ifdef QT_WIDGETS_LIB
#include "Look/Style/Style.h"

#include <QApplication>
using TestApplication = QApplication;
#elif defined(QT_GUI_LIB)
#include <QGuiApplication>
using TestApplication = QGuiApplication;
#else
#include <QCoreApplication>
using TestApplication = QCoreApplication;
#endif

// Every run has a home folder of its own, so that no test can touch the files of whoever runs it.
int main(int argumentCount, char** arguments)
{
    testing::InitGoogleTest(&argumentCount, arguments);
    const QTemporaryDir home;
    // GLib may miss a program for which these are made just as it looks for them.
    for (const char* const folder : {".local/share/applications", ".config"})
        QDir(home.path()).mkpath(QString::fromUtf8(folder));
    qputenv("HOME", home.path().toUtf8());
    qputenv("TMPDIR", home.path().toUtf8()); // some tests kill programs before they can clean up
    qputenv("GSETTINGS_BACKEND", "memory"); // what a test sets ends with it
    for (const char* folder : {"XDG_CONFIG_HOME", "XDG_DATA_HOME", "XDG_CACHE_HOME", "XDG_STATE_HOME"})
        qunsetenv(folder); // each defaults to a place below the home folder
    // Scripts/desktop sets this on the desktop that it starts. Without one, windows stay in memory, and the display
    // and the buses of whoever runs the test are out of reach.
    if (!qEnvironmentVariableIsSet("DRAVLIN_OWN_DESKTOP")) {
        qputenv("QT_QPA_PLATFORM", "offscreen");
        qputenv("XDG_RUNTIME_DIR", home.path().toUtf8());
        for (const char* address : {"DISPLAY", "WAYLAND_DISPLAY", "AT_SPI_BUS_ADDRESS"})
            qunsetenv(address);
        for (const char* bus : {"DBUS_SESSION_BUS_ADDRESS", "DBUS_SYSTEM_BUS_ADDRESS"})
            qputenv(bus, "unix:path=/dev/null"); // without an address, the usual one is tried
    }

#ifdef QT_GUI_LIB
    QGuiApplication::setDesktopSettingsAware(false); // as Dravlin does
#endif
    TestApplication application(argumentCount, arguments);
#ifdef QT_WIDGETS_LIB
    dress(application);
#endif
    return RUN_ALL_TESTS();
}

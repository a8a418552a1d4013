#include "Desktop/GlobalHotKeys.h"
#include "Desktop/WindowFrames.h"
#include "DravlinApp/Shell/RunningDravlin.h"
#include "DravlinApp/Viewer.h"
#include "SelfChecks/Clipboard/ClipboardFixtures.h"
#include "Support/RunningCompositor.h"
#include "Support/TestPortal.h"
#include "Support/TestSettings.h"
#include "System/PreferenceSuite.h"
#include "X11/KeptConnection.h"

#include <QLocalServer>
#include <QScreen>

using namespace Qt::StringLiterals;

class ApplicationDelegateDesktopTests : public RunningDravlin { };

static void chooseTextSize(TestSettings& desktop, int resolution)
{
    desktop.tell({{"Xft/DPI", resolution * 1024}}, QDataStream::LittleEndian);
}

TEST_F(ApplicationDelegateDesktopTests, pastesIntoTheWindowBelow)
{
    start();
    const ClipboardStorage history = ClipboardStorage::applicationSupport(u"com.dravlin.app"_s);
    for (const char* text : {"Meet at the old mill at ", "something else"}) {
        const Date before = history.lastCapturedAt();
        outputOf(u"xclip"_s, {u"-selection"_s, u"clipboard"_s}, text);
        ASSERT_TRUE(comesTrue([&] { return history.lastCapturedAt() > before; }));
    }
    run(u"mill"_s);
    run(u"2*6"_s);
    EXPECT_TRUE(comesTrue([this] { return m_field.text() == "Meet at the old mill at 12"_L1; }))
        << m_field.text().toStdString();
}

TEST_F(ApplicationDelegateDesktopTests, takesWhatIsTypedBeforeTheHotKeyIsUp)
{
    start();
    xdotool({u"keydown"_s, u"alt"_s, u"keydown"_s, u"space"_s, u"keyup"_s, u"alt"_s});
    EXPECT_TRUE(opens());
    xdotool({u"key"_s, u"7"_s, u"keyup"_s, u"space"_s});
    type(u"*6"_s);
    press(u"Return"_s);
    EXPECT_TRUE(fieldHolds(u"42"_s));
}

TEST_F(ApplicationDelegateDesktopTests, listsACopyThatIsRecordedWhileTheLauncherIsOpen)
{
    start();
    press(u"alt+space"_s);
    ASSERT_TRUE(opens());
    xdotool({u"type"_s, u"clip: zebra"_s});
    outputOf(u"xclip"_s, {u"-selection"_s, u"clipboard"_s}, "zebra crossing");
    EXPECT_TRUE(comesTrue([this] {
        press(u"Return"_s); // does nothing until the row has come
        return m_field.text() == "zebra crossing"_L1;
    }));
}

TEST_F(ApplicationDelegateDesktopTests, getsTheHistoryBackOnceItCanBeOpened)
{
    const QString database = ClipboardStoragePaths::applicationSupport(u"com.dravlin.app"_s).database;
    writeFile(database, "no database");
    start();
    press(u"alt+space"_s);
    ASSERT_TRUE(opens());
    ASSERT_TRUE(QFile::remove(database));
    EXPECT_TRUE(comesTrue([this] {
        outputOf(u"xclip"_s, {u"-selection"_s, u"clipboard"_s}, "back again");
        press(u"Return"_s); // does nothing until the row has come
        return m_field.text() == "back again"_L1;
    }));
}

TEST_F(ApplicationDelegateDesktopTests, findsAScreenshotByItsWordsAndPastesThem)
{
    start();
    press(u"alt+space"_s);
    ASSERT_TRUE(opens());
    xdotool({u"type"_s, u"clip: ferry"_s});
    const QByteArray screenshot = FixtureCopy::printed(u"The ferry leaves at nine"_s).representations.first().data;
    outputOf(u"xclip"_s, {u"-selection"_s, u"clipboard"_s, u"-target"_s, u"image/png"_s}, screenshot);
    bool isPasted = false;
    for (int attempt = 0; attempt < 60 && !isPasted; ++attempt) {
        press(u"shift+Return"_s); // does nothing until the row has come
        // Pressed again too soon, Shift would join the keys of the paste.
        isPasted = QTest::qWaitFor([this] { return m_field.text() == "The ferry leaves at nine"_L1; }, 1'000);
    }
    EXPECT_TRUE(isPasted) << m_field.text().toStdString();
}

TEST_F(ApplicationDelegateDesktopTests, opensApplicationsAndFiles)
{
    const Viewer viewer;
    const QString file = QDir::homePath() + "/Projects/trip/packing list.txt"_L1;
    writeFile(file, "socks");
    start();
    run(u"ogle"_s);
    EXPECT_TRUE(viewer.hasOpened({}));
    run(u"packing"_s);
    EXPECT_TRUE(viewer.hasOpened(file));
}

TEST_F(ApplicationDelegateDesktopTests, growsWithTheTextOfTheDesktop)
{
    TestSettings desktop;
    chooseTextSize(desktop, 96);
    start();
    for (const int resolution : {120, 96}) {
        chooseTextSize(desktop, resolution);
        press(u"alt+space"_s);
        ASSERT_TRUE(opens());
        EXPECT_TRUE(comesTrue([&] {
            const QImage picture = m_field.screen()->grabWindow(activeWindow().toULongLong()).toImage();
            const auto isPainted = [&](const QPoint& place) { return picture.pixel(place) == 0xFFF8F8FC; };
            const QPoint center = picture.rect().center();
            return picture.size() == QSize(900, 560) * resolution / 96 && isPainted({picture.width() - 6, center.y()})
                && isPainted({center.x(), picture.height() - 6});
        })) << resolution;
        press(u"Escape"_s);
        ASSERT_TRUE(givesWay());
    }

    const auto growsWithinScreen = [](int width) {
        return comesTrue([width] {
            constexpr int border = 4;
            const auto frame = WindowFrames::frame(ApplicationWindows::active().value());
            return frame->width >= width && frame->maxX() <= 1280 + border && frame->maxY() <= 800 + border;
        });
    };
    press(u"alt+shift+comma"_s);
    ASSERT_TRUE(comesTrue([] { return activeTitle() == "Dravlin Settings"; }));
    xdotool({u"getactivewindow"_s, u"windowmove"_s, u"--sync"_s, u"500"_s, u"150"_s});
    chooseTextSize(desktop, 120);
    EXPECT_TRUE(growsWithinScreen(900));
    press(u"alt+space"_s);
    ASSERT_TRUE(opens());
    chooseTextSize(desktop, 144); // for which the launcher is too large
    EXPECT_TRUE(growsWithinScreen(1260));
}

TEST_F(ApplicationDelegateDesktopTests, showsItsIconInATrayThatHasItsNameBeforeItAnswers)
{
    constexpr char program[] = R"(
import sys
from gi.repository import Gio, GLib

name = 'org.kde.StatusNotifierWatcher'
description = f'''<node><interface name='{name}'>
<property name='IsStatusNotifierHostRegistered' type='b' access='read'/>
<method name='RegisterStatusNotifierItem'><arg type='s'/></method>
</interface></node>'''
bus = Gio.bus_get_sync(Gio.BusType.SESSION)

def called(connection, sender, path, interface, method, arguments, invocation):
    invocation.return_value(None)
    print('icon', flush=True)

def answer(*_):
    interface = Gio.DBusNodeInfo.new_for_xml(description).interfaces[0]
    bus.register_object('/StatusNotifierWatcher', interface, called, lambda *_: GLib.Variant('b', True), None)

Gio.bus_own_name_on_connection(bus, name, 0, lambda *_: print('name', flush=True), None)
GLib.io_add_watch(sys.stdin, GLib.IO_IN, answer)
GLib.MainLoop().run()
)";
    QProcess tray;
    const auto says = [&tray](const QByteArray& word) {
        return comesTrue([&] { return tray.readAllStandardOutput().contains(word); });
    };
    tray.start(u"/usr/bin/python3"_s, {u"-c"_s, QString::fromUtf8(program)});
    ASSERT_TRUE(says("name"));
    start();
    tray.write("answer\n");
    EXPECT_TRUE(says("icon"));
    tray.kill();
    tray.waitForFinished();
}

TEST_F(ApplicationDelegateDesktopTests, opensWhenItIsStartedAfterAltF4)
{
    start();
    press(u"alt+shift+c"_s);
    ASSERT_TRUE(comesTrue([] { return activeTitle() == "AI Chat"; }));
    xdotool({u"keydown"_s, u"alt"_s});
    X11::KeptConnection()->askWindowManager(activeWindow().toUInt(), "_NET_CLOSE_WINDOW", {XCB_CURRENT_TIME, 0});
    ASSERT_TRUE(givesWay());
    xdotool({u"keyup"_s, u"alt"_s});
    outputOf(dravlin, {});
    EXPECT_TRUE(opens());
}

TEST_F(ApplicationDelegateDesktopTests, reportsAKeyThatAnotherProgramHoldsAndTakesItOnceItIsFree)
{
    std::optional<GlobalHotKeys> other(std::in_place);
    other->add(u"⌥ Space"_s, [] {});
    m_dravlin.start(dravlin, QStringList());
    ASSERT_TRUE(opens()) << "there is no tray here to say it";
    EXPECT_TRUE(m_dravlin.readAllStandardError().contains("Alt+Space belongs to another program."));
    press(u"Escape"_s);
    ASSERT_TRUE(givesWay());
    press(u"alt+shift+c"_s);
    EXPECT_TRUE(comesTrue([] { return activeTitle() == "AI Chat"; })) << "the other keys work";
    press(u"Escape"_s);
    ASSERT_TRUE(givesWay());

    other.reset();
    outputOf(dravlin, {});
    ASSERT_TRUE(opens());
    press(u"Escape"_s);
    ASSERT_TRUE(givesWay());
    press(u"alt+space"_s);
    EXPECT_TRUE(opens());
}

TEST_F(ApplicationDelegateDesktopTests, tellsAnotherDesktopWhereItRuns)
{
    start();
    const QString here = qEnvironmentVariable("DISPLAY");
    const auto saidOn = [](const QString& display) {
        return outputOf(u"env"_s, {"DISPLAY="_L1 + display, u"script"_s, u"-qec"_s, dravlin, u"/dev/null"_s});
    };
    EXPECT_TRUE(saidOn(u":987"_s).contains("display " + here.toUtf8() + '.'));
    EXPECT_EQ(saidOn(here + ".0"_L1), "");
}

TEST_F(ApplicationDelegateDesktopTests, tellsOnceThatWaylandNeedsAKeyOfTheDesktop)
{
    qputenv("WAYLAND_DISPLAY", "wayland-0");
    const auto leaveWayland = qScopeGuard([] { qunsetenv("WAYLAND_DISPLAY"); });
    m_dravlin.start(dravlin, QStringList());
    ASSERT_TRUE(opens()) << "there is no tray here to say it";
    press(u"Escape"_s);
    ASSERT_TRUE(givesWay());
    quit();
    m_dravlin.start(dravlin, QStringList());
    ASSERT_TRUE(windowComes(u"Dravlin"_s)); // it is there before it shows
    QTest::qWait(300);
    EXPECT_EQ(activeTitle(), "Another program");
}

TEST_F(ApplicationDelegateDesktopTests, takesItsKeysFromAWaylandDesktop)
{
    qputenv("WAYLAND_DISPLAY", "wayland-0");
    const auto leaveWayland = qScopeGuard([] { qunsetenv("WAYLAND_DISPLAY"); });
    TestPortal portal(TestPortal::Answer::allow);
    start();
    EXPECT_TRUE(comesTrue([&] {
        portal.press("global.ai-chat"); // does nothing until the desktop has been asked
        return activeTitle() == "AI Chat";
    }));
    portal.press("global.launcher");
    EXPECT_TRUE(opens());
}

// The X server would go on giving it to Dravlin.
TEST_F(ApplicationDelegateDesktopTests, leavesAKeyToOthersWhileKdesSettingsHaveItGivenUp)
{
    const QByteArray desktop = qgetenv("XDG_CURRENT_DESKTOP");
    qputenv("XDG_CURRENT_DESKTOP", "KDE");
    qputenv("WAYLAND_DISPLAY", "wayland-0");
    const auto leaveKde = qScopeGuard([&] {
        qputenv("XDG_CURRENT_DESKTOP", desktop);
        qunsetenv("WAYLAND_DISPLAY");
    });
    TestPortal portal(TestPortal::Answer::allow);
    m_dravlin.start(dravlin, {u"--at-login"_s});
    const auto opensBy = [](const QString& chord, const char* title) {
        return comesTrue([&] {
            press(chord); // does nothing until Dravlin has it
            return activeTitle() == title;
        });
    };
    ASSERT_TRUE(opensBy(u"alt+shift+comma"_s, "Dravlin Settings"));
    const auto isFree = [] {
        return errorOf<HotKeyError>([] { GlobalHotKeys().add(u"⌥⇧C"_s, [] {}); }) != HotKeyError::heldByAnotherProgram;
    };
    EXPECT_FALSE(isFree());
    portal.setKeys("global.ai-chat", {});
    EXPECT_TRUE(comesTrue(isFree));
    portal.setKeys("global.ai-chat", {int(Qt::ALT) | int(Qt::SHIFT) | int(Qt::Key_C)});
    EXPECT_TRUE(opensBy(u"alt+shift+c"_s, "AI Chat"));
}

// As after a change from X11. Nobody expects the desktop's question at login.
TEST_F(ApplicationDelegateDesktopTests, asksAWaylandDesktopForItsKeysOnceTheUserStartsItAgain)
{
    qputenv("WAYLAND_DISPLAY", "wayland-0");
    const auto leaveWayland = qScopeGuard([] { qunsetenv("WAYLAND_DISPLAY"); });
    TestPortal portal(TestPortal::Answer::allow);
    PreferenceSuite(consentSuite).remove(); // of the tests before
    m_dravlin.start(dravlin, {u"--at-login"_s});
    ASSERT_TRUE(windowComes(u"Dravlin"_s));
    for (int start = 1; start <= 2; ++start) {
        outputOf(dravlin, {});
        ASSERT_TRUE(opens());
        const QByteArray launcher = "'x11:" + QByteArray::number(activeWindow().toUInt(), 16) + '\'';
        EXPECT_TRUE(start == 2 || comesTrue([&] { return portal.calls().contains(launcher); }))
            << "it would cover the question";
        press(u"Escape"_s);
        ASSERT_TRUE(givesWay());
    }
    EXPECT_TRUE(comesTrue([&] {
        portal.press("global.ai-chat"); // does nothing until the desktop has been asked
        return activeTitle() == "AI Chat";
    }));
    EXPECT_EQ(portal.calls().count("\nBindShortcuts "), 1);
}

// GNOME's portal starts only then, and before version 48 it has no keys to give.
TEST_F(ApplicationDelegateDesktopTests, opensAtOnceHoweverLateAWaylandDesktopAnswers)
{
    qputenv("WAYLAND_DISPLAY", "wayland-0");
    const auto leaveWayland = qScopeGuard([] { qunsetenv("WAYLAND_DISPLAY"); });
    const QString portal = qEnvironmentVariable("XDG_RUNTIME_DIR") + "/services/late-portal.service"_L1;
    Files::write(portal, "[D-BUS Service]\nName=org.freedesktop.portal.Desktop\nExec=/usr/bin/sleep 25\n");
    const auto removePortal = qScopeGuard([&] { Files::remove(portal); });
    m_dravlin.start(dravlin, {u"--at-login"_s});
    ASSERT_TRUE(windowComes(u"Dravlin"_s));
    const QDeadlineTimer answer(20'000);
    outputOf(dravlin, {});
    EXPECT_TRUE(opens() && !answer.hasExpired());
}

TEST_F(ApplicationDelegateDesktopTests, opensAndHidesByAKeyOfTheDesktop)
{
    const QString waker = dravlin + "Waker"_L1;
    m_dravlin.start(waker, QStringList()); // becomes Dravlin itself
    ASSERT_TRUE(opens());
    outputOf(waker, {}); // as when the key is held
    type(u"2*6"_s);
    const auto hold = [&](int starts) {
        xdotool({u"keydown"_s, u"alt"_s});
        for (int start = 1; start < starts; ++start) {
            outputOf(waker, {});
            QTest::qWait(300); // no key repeats itself sooner
        }
        xdotool({u"keyup"_s, u"alt"_s});
        outputOf(waker, {}); // the last one can come late
    };
    hold(1);
    EXPECT_TRUE(givesWay());
    outputOf(waker, {});
    EXPECT_TRUE(opens());
    hold(3);
    EXPECT_TRUE(givesWay());
}

// Which brings it where the user is, unless it asks for a place.
TEST_F(ApplicationDelegateDesktopTests, letsAWaylandDesktopPlaceTheLauncherAlsoAfterItHasGrown)
{
    const RunningCompositor compositor;
    TestSettings desktop;
    chooseTextSize(desktop, 96);
    start();
    outputOf(dravlin, {});
    ASSERT_TRUE(opens());
    chooseTextSize(desktop, 120);
    EXPECT_TRUE(comesTrue([] { return WindowFrames::frame(ApplicationWindows::active().value())->width == 1125; }));
    press(u"Escape"_s);
    ASSERT_TRUE(givesWay());
    outputOf(dravlin, {});
    ASSERT_TRUE(opens());
    constexpr quint32 byUser = 1, byProgram = 4;
    const quint32 hints = X11::Connection().numbers(activeWindow().toUInt(), "WM_NORMAL_HINTS").value(0);
    EXPECT_EQ(hints & (byUser | byProgram), 0);
}

// It changes with each display, and Qt reads it only once.
TEST_F(ApplicationDelegateDesktopTests, followsTheScaleOfPlasmaOnWayland)
{
    const RunningCompositor compositor;
    QProcessEnvironment plasma = QProcessEnvironment::systemEnvironment();
    plasma.insert(u"XDG_CURRENT_DESKTOP"_s, u"KDE"_s);
    m_dravlin.setProcessEnvironment(plasma);
    start();
    for (const int resolution : {120, 96}) {
        const QByteArray resources = "Xcursor.size:\t24\nXft.dpi:\t" + QByteArray::number(resolution) + '\n';
        setProperty(X11::Connection().root(), "RESOURCE_MANAGER", XCB_ATOM_STRING, 8, resources);
        EXPECT_TRUE(comesTrue([&] {
            return xdotool({u"search"_s, u"--name"_s, u"^Dravlin$"_s, u"getwindowgeometry"_s, u"%@"_s})
                .contains("Geometry: " + QByteArray::number(900 * resolution / 96) + 'x');
        })) << resolution;
    }
}

// Which would end it at a logout that the user then calls off.
TEST_F(ApplicationDelegateDesktopTests, keepsAwayFromTheSessionManagerOfPlasmaOnWayland)
{
    QLocalServer manager;
    ASSERT_TRUE(manager.listen(QDir::home().filePath(u"manager"_s)));
    QProcessEnvironment plasma = QProcessEnvironment::systemEnvironment();
    plasma.insert(u"SESSION_MANAGER"_s, "local/%1:%2"_L1.arg(QSysInfo::machineHostName(), manager.fullServerName()));
    plasma.insert(u"XDG_CURRENT_DESKTOP"_s, u"KDE"_s);
    plasma.insert(u"WAYLAND_DISPLAY"_s, u"wayland-0"_s);
    m_dravlin.setProcessEnvironment(plasma);
    start();
    EXPECT_FALSE(manager.waitForNewConnection(0));
}

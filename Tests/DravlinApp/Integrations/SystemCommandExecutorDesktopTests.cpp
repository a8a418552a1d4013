#include "Integrations/SystemCommandExecutor.h"

#include "Actions/CommandDispatch.h"
#include "DravlinApp/Actions/TestLauncher.h"
#include "DravlinApp/OtherWindow.h"
#include "DravlinApp/Viewer.h"
#include "Support/Companion.h"
#include "Support/SoundServer.h"
#include "Support/Testing.h"

#include <QScopeGuard>
#include <QTemporaryDir>

using namespace Qt::StringLiterals;
using SystemCommandExecutor::Outcome;

void PrintTo(const Outcome& outcome, std::ostream* out)
{
    *out << outcome.isSuccess << ' ' << outcome.message.toStdString();
}

namespace {

Outcome execute(const QString& command, const std::optional<ApplicationWindow>& previousWindow = {})
{
    return whileEventsRun([&] { return SystemCommandExecutor::execute("system."_L1 + command, previousWindow); });
}

Outcome success(const QString& message) { return {true, message}; }
Outcome failure(const QString& message) { return {false, message}; }
const Outcome failed = failure(u"System command failed."_s);

// Calls a method of a service that stands in for one of the desktop's.
QByteArray call(
    const QString& bus, const QString& name, const QString& path, const QString& method, const QStringList& arguments)
{
    return outputOf(u"gdbus"_s, QStringList{u"call"_s, bus, u"-d"_s, name, u"-o"_s, path, u"-m"_s, method} + arguments);
}

// Until the test is over. The others want to find what stood there before.
auto set(const char* variable, const QByteArray& value)
{
    const QByteArray before = qgetenv(variable);
    qputenv(variable, value);
    return qScopeGuard([variable, before] { qputenv(variable, before); });
}

// Instead of the machine's programs of that name.
auto install(const std::vector<std::pair<QString, QByteArray>>& scripts)
{
    QTemporaryDir folder;
    folder.setAutoRemove(false); // it goes with the home folder
    for (const auto& [name, script] : scripts) {
        Files::write(folder.filePath(name), "#!/bin/sh\n" + script);
        QFile::setPermissions(folder.filePath(name), QFile::ReadOwner | QFile::ExeOwner);
    }
    return set("PATH", folder.path().toUtf8() + ':' + qgetenv("PATH"));
}

}

TEST(SystemCommandExecutorDesktopTests, opensTheUsersFolders)
{
    const Viewer viewer;
    const QString documents = QDir::home().filePath(u"Documents"_s);
    writeFile(documents, "no folder");
    EXPECT_EQ(execute(u"open-documents"_s),
        failure(u"Could not locate Documents. There is no folder at %1, and none can be made."_s.arg(documents)));
    QFile::remove(documents);
    for (const QString& name : {u"Downloads"_s, u"Documents"_s, u"Desktop"_s}) {
        EXPECT_EQ(execute("open-"_L1 + name.toLower()), success("Opened "_L1 + name));
        EXPECT_TRUE(viewer.hasOpened(QDir::home().filePath(name)));
    }
    EXPECT_EQ(execute(u"open-Downloads"_s), failure(u"This system command is not implemented."_s));
}

TEST(SystemCommandExecutorDesktopTests, hidesAllButThePreviousApplication)
{
    OtherWindow editor("Editor"), browser("Browser");
    const ApplicationWindow previous = editor.opened();
    browser.opened();
    EXPECT_EQ(execute(u"hide-others"_s, previous), success(u"Other applications hidden"_s));
    EXPECT_TRUE(comesTrue([&] { return browser.isMinimized(); }));
    EXPECT_FALSE(editor.isMinimized());
    execute(u"hide-others"_s);
    EXPECT_TRUE(comesTrue([&] { return editor.isMinimized(); }));

    qputenv("WAYLAND_DISPLAY", "wayland-0"); // whose native windows are still there
    EXPECT_EQ(execute(u"hide-others"_s),
        failure(u"Nothing was hidden. On this desktop, Dravlin can hide X11 programs alone."_s));
    qunsetenv("WAYLAND_DISPLAY");
}

TEST(SystemCommandExecutorDesktopTests, keepsTheVolumeWithinItsScale)
{
    writeFile(QDir::homePath() + "/.config/pulse/client.conf"_L1, "autospawn = no\n");
    EXPECT_EQ(execute(u"volume-up"_s), failed);
    EXPECT_EQ(execute(u"toggle-mute"_s), failed);

    const SoundServer server;
    const std::tuple<QString, QString, QByteArray> cases[] = {
        {u"50%"_s, u"volume-up"_s, " 60% "},
        {u"95%"_s, u"volume-up"_s, " 100% "},
        {u"130%"_s, u"volume-up"_s, " 100% "},
        {u"50%"_s, u"volume-down"_s, " 40% "},
        {u"5%"_s, u"volume-down"_s, " 0% "},
    };
    const Companion silence(u"paplay"_s, {u"--raw"_s, u"/dev/zero"_s}); // PipeWire leaves an idle loudspeaker as it is
    ASSERT_TRUE(comesTrue([] { return SoundServer::pactl(u"list short sinks"_s).contains("RUNNING"); }));
    const auto reaches = [](const QByteArray& volume) {
        return comesTrue([&] { return SoundServer::pactl(u"get-sink-volume @DEFAULT_SINK@"_s).count(volume) == 2; });
    };
    for (const auto& [before, command, after] : cases) {
        server.pactl(u"set-sink-volume @DEFAULT_SINK@ "_s + before);
        ASSERT_TRUE(reaches(' ' + before.toUtf8() + ' '));
        EXPECT_TRUE(execute(command).isSuccess);
        EXPECT_TRUE(reaches(after)) << before.toStdString();
    }
    EXPECT_EQ(execute(u"toggle-mute"_s), success(u"Mute toggled"_s));
    EXPECT_TRUE(comesTrue([] { return SoundServer::pactl(u"get-sink-mute @DEFAULT_SINK@"_s).contains("yes"); }));

    TestLauncher launcher; // it stays for the next step, and leaves after other commands
    performCommand(launcher, CommandID{u"system.volume-up"_s});
    EXPECT_TRUE(launcher.says(u"Volume increased"_s));
    EXPECT_EQ(launcher.state, TestLauncher::State::open);
    performCommand(launcher, CommandID{u"system.hide-others"_s});
    EXPECT_TRUE(comesTrue([&] { return launcher.state == TestLauncher::State::hidden; }));
}

TEST(SystemCommandExecutorDesktopTests, saysThatTheScreenIsLockedOnlyWhenItIs)
{
    const Outcome unavailable = failure(u"Lock Screen is unavailable on this desktop."_s);
    EXPECT_EQ(execute(u"sleep"_s), failed);

    const Companion login(u"/usr/bin/python3"_s, {u"-m"_s, u"dbusmock"_s, u"--template"_s, u"logind"_s});
    const auto mock = [](const QString& path, const QString& method, const QStringList& arguments) {
        return call(u"--system"_s, u"org.freedesktop.login1"_s, "/org/freedesktop/login1"_L1 + path,
            "org.freedesktop.DBus.Mock."_L1 + method, arguments);
    };
    ASSERT_TRUE(comesTrue([&] {
        return !mock({}, u"AddSession"_s, {u"auto"_s, u"seat0"_s, u"1000"_s, u"user"_s, u"true"_s}).isEmpty();
    }));
    EXPECT_EQ(execute(u"sleep"_s), success(u"Sleep requested"_s));
    EXPECT_TRUE(mock({}, u"GetMethodCalls"_s, {u"Suspend"_s}).contains("<true>"));

    EXPECT_EQ(execute(u"lock-screen"_s), unavailable); // it is asked, and nothing in the session listens
    mock(u"/session/auto"_s, u"AddMethod"_s,
        {u"org.freedesktop.login1.Session"_s, u"Lock"_s, {}, {}, u"self.UpdateProperties('', {'LockedHint': True})"_s});
    EXPECT_EQ(execute(u"lock-screen"_s), success(u"Screen locked"_s));
}

TEST(SystemCommandExecutorDesktopTests, locksTheScreenOnCinnamon)
{
    const auto cinnamon = set("XDG_CURRENT_DESKTOP", "X-Cinnamon");
    const QString name = u"org.cinnamon.ScreenSaver"_s, path = u"/org/cinnamon/ScreenSaver"_s;
    const Companion screenSaver(u"/usr/bin/python3"_s, {u"-m"_s, u"dbusmock"_s, name, path, name});
    const auto answer = [&](const QString& method, const QString& takes, const QString& gives, const QString& code) {
        return !call(
            u"--session"_s, name, path, u"org.freedesktop.DBus.Mock.AddMethod"_s, {name, method, takes, gives, code})
                    .isEmpty();
    };
    ASSERT_TRUE(
        comesTrue([&] { return answer(u"GetActive"_s, {}, u"b"_s, u"ret = getattr(self, 'is_locked', False)"_s); }));
    answer(u"Lock"_s, u"s"_s, {}, u"self.is_locked = True"_s);
    EXPECT_EQ(execute(u"lock-screen"_s), success(u"Screen locked"_s));
}

TEST(SystemCommandExecutorDesktopTests, locksTheScreenWithXScreenSaver)
{
    const auto programs = install({{u"xscreensaver-command"_s, "[ \"$1\" = -lock ]\n"}});
    EXPECT_EQ(execute(u"lock-screen"_s), success(u"Screen locked"_s));
}

TEST(SystemCommandExecutorDesktopTests, locksTheScreenOnSway)
{
    const auto sway = set("SWAYSOCK", "socket");
    const std::pair<QByteArray, Outcome> cases[] = {
        {"[ \"$1\" = -f ]\n", success(u"Screen locked"_s)},
        {"exit 1\n", failure(u"Lock Screen is unavailable on this desktop."_s)}, // and Sway calls it a success
    };
    for (const auto& [locker, outcome] : cases) {
        const auto programs = install({{u"swaymsg"_s, "sh -c \"$2\"; [ $1 = exec ]\n"}, {u"swaylock"_s, locker}});
        EXPECT_EQ(execute(u"lock-screen"_s), outcome);
    }
}

TEST(SystemCommandExecutorDesktopTests, turnsDisplaysOffWhereTheDesktopCan)
{
    EXPECT_EQ(execute(u"display-sleep"_s), failed); // this X server has no power to save

    const QString name = u"org.gnome.Mutter.DisplayConfig"_s, path = u"/org/gnome/Mutter/DisplayConfig"_s;
    const Companion desktop(u"/usr/bin/python3"_s, {u"-m"_s, u"dbusmock"_s, name, path, name});
    ASSERT_TRUE(comesTrue([&] {
        return !call(u"--session"_s, name, path, u"org.freedesktop.DBus.Mock.AddProperty"_s,
            {name, u"PowerSaveMode"_s, u"<0>"_s})
                    .isEmpty();
    }));
    const auto mode = [&] {
        return call(u"--session"_s, name, path, u"org.freedesktop.DBus.Properties.Get"_s, {name, u"PowerSaveMode"_s})
            .trimmed();
    };

    const QString monitor = u"org.gnome.Mutter.IdleMonitor"_s, core = u"/org/gnome/Mutter/IdleMonitor/Core"_s;
    const Companion input(u"/usr/bin/python3"_s, {u"-m"_s, u"dbusmock"_s, monitor, core, monitor});
    const auto mock = [&](const QString& method, const QStringList& arguments) {
        return call(u"--session"_s, monitor, core, "org.freedesktop.DBus.Mock."_L1 + method, arguments);
    };
    ASSERT_TRUE(comesTrue([&] {
        return !mock(u"AddMethod"_s, {monitor, u"AddUserActiveWatch"_s, {}, u"u"_s, u"ret = 1"_s}).isEmpty();
    }));
    EXPECT_EQ(execute(u"display-sleep"_s), success(u"Displays sleeping"_s));
    EXPECT_TRUE(comesTrue([&] { return mock(u"GetCalls"_s, {}).contains("AddUserActiveWatch"); }));
    EXPECT_EQ(mode(), "(<3>,)");
    mock(u"EmitSignal"_s, {monitor, u"WatchFired"_s, u"u"_s, u"[<uint32 1>]"_s});
    EXPECT_TRUE(comesTrue([&] { return mode() == "(<0>,)"; }));
}

TEST(SystemCommandExecutorDesktopTests, turnsDisplaysOffOnPlasma)
{
    const auto plasma = set("XDG_CURRENT_DESKTOP", "KDE");
    const QString name = u"org.kde.kglobalaccel"_s, path = u"/component/org_kde_powerdevil"_s;
    const QString interface = name + ".Component"_L1;
    const Companion keys(u"/usr/bin/python3"_s, {u"-m"_s, u"dbusmock"_s, name, path, interface});
    ASSERT_TRUE(comesTrue([&] {
        return !call(u"--session"_s, name, path, u"org.freedesktop.DBus.Mock.AddMethod"_s,
            {interface, u"invokeShortcut"_s, u"s"_s, {}, u"assert args[0] == 'Turn Off Screen'"_s})
                    .isEmpty();
    }));
    EXPECT_EQ(execute(u"display-sleep"_s), success(u"Displays sleeping"_s));
}

#include "Applications/Launch.h"

#include "Applications/StartToken.h"
#include "Base/Files.h"
#include "Base/PathBytes.h"
#include "Support/Companion.h"
#include "Support/Programs.h"
#include "Support/RunningCompositor.h"
#include "Support/Testing.h"
#include "X11/Connection.h"
#include "X11/QtRequests.h"

#include <QDeadlineTimer>
#include <QDir>
#include <QGuiApplication>
#include <QScopeGuard>
#include <QThread>
#include <QUrl>
#include <QWindow>

#include <fstream>
#include <unistd.h>

using namespace Qt::StringLiterals;

class LaunchDesktopTests : public testing::Test {
protected:
    struct Start {
        QString arguments; // with the entry's name in front
        QString folder;
        int session = 0;
        QString output;
        QString token; // that of Dravlin's own start, if it came along
        QString startupID; // the same for X11
        bool isAfterMove = false; // to a unit of its own
    };

    // All at once, since GLib hears of later entries only in its own time.
    static void SetUpTestSuite()
    {
        // Without the machine's applications, but with its kinds of files.
        qputenv("XDG_DATA_DIRS", home(u"system"_s).toUtf8());
        Files::createFolder(home(u"system/applications"_s));
        QFile::link(u"/usr/share/mime"_s, home(u"system/mime"_s));
        qputenv("XDG_CURRENT_DESKTOP", "XFCE");
        qputenv("XDG_ACTIVATION_TOKEN", "ours");
        // Without the machine's terminals.
        Files::createFolder(home(u"programs"_s));
        QFile::link(u"/bin/sh"_s, home(u"programs/sh"_s));
        qputenv("PATH", home(u"programs"_s).toUtf8());

        Files::write(home(u"report"_s), R"sh(
            PATH=/usr/bin:/bin
            move=$(ls ~/move)
            output=$(readlink /proc/$$/fd/1)
            { printf '<%s>' "$@"; echo; pwd; cut -d' ' -f6 /proc/$$/stat; echo "$output"; echo "$XDG_ACTIVATION_TOKEN"
            echo "$DESKTOP_STARTUP_ID"; echo "$move"; } >~/start.part
            mv ~/start.part ~/start)sh");
        install("editor", "%F");
        install("letters", "%F\nInitialPreference=9\nMimeType=text/plain;");
        install("coder", "%F\nMimeType=text/plain;text/x-c++src;");
        install("browser", "%U");
        install("calendar", "%U");
        install("deaf", "%f");
        install("builder", "\nPath=/usr");
        install("console", "\nTerminal=true");
        install("painter", "\nStartupNotify=true");
        install("systemsettings", "\nOnlyShowIn=KDE;\nX-KDE-StartupNotify=true");
        install("kcm_autostart", "\nNoDisplay=true\nX-KDE-AliasFor=systemsettings");
        const QString terminal = home(u"programs/a terminal"_s);
        Files::write(terminal, "#!/bin/sh\n[ \"$1\" = -e ] && shift && exec \"$@\" 'in a terminal'\n");
        QFile(terminal).setPermissions(QFile::ReadOwner | QFile::ExeOwner);
        Files::write(home(u"system/applications/terminal.desktop"_s),
            "[Desktop Entry]\nType=Application\nName=Terminal\nCategories=System;TerminalEmulator;\nExec=\""
                + terminal.toUtf8() + "\"\n");
        install("org.test.OnTheBus", "\nDBusActivatable=true");
        install("a-name (2)", "");
        install(koreanName, "");
        install("org.gnome.Settings", "\nOnlyShowIn=GNOME;");
        install("xfce-settings-manager", "\nOnlyShowIn=XFCE;");
        install("xfce-session-settings", "\nNoDisplay=true");
        Files::write(home(u"system/applications/mimeinfo.cache"_s),
            "[MIME Cache]\ntext/plain=editor.desktop;letters.desktop;coder.desktop;\n"
            "text/x-c++src=coder.desktop;\ntext/calendar=calendar.desktop;\n"
            "x-scheme-handler/https=browser.desktop;\nx-scheme-handler/deaf=deaf.desktop;\n");
        Files::write(home(u"a note.txt"_s), "text");
        std::ofstream(oldFile()) << "text";
    }
    static void TearDownTestSuite() { std::remove(oldFile().c_str()); } // which Qt can't remove with the home folder

    static inline const QByteArray koreanName = QByteArray("\uAC00").repeated(80); // about as long as a file's may be

    static QString home(const QString& name) { return QDir::home().filePath(name); }
    static std::string oldFile() { return home(u"old "_s).toStdString() + "\xE9.txt"; }

    static void install(const QByteArray& name, const QByteArray& rest)
    {
        Files::write(home("system/applications/"_L1 + QString::fromUtf8(name) + ".desktop"_L1),
            "[Desktop Entry]\nType=Application\nName=" + name + "\nExec=sh " + home(u"report"_s).toUtf8() + ' ' + name
                + ' ' + rest + '\n');
    }

    static Start started(const std::function<void()>& launch)
    {
        const QString report = home(u"start"_s);
        QFile::remove(report);
        launch();
        for (const QDeadlineTimer patience(10'000); !QFile::exists(report) && !patience.hasExpired();)
            QThread::msleep(5);
        const QStringList lines = QString::fromUtf8(Files::read(report, 10'000)).split(u'\n');
        return {lines.value(0), lines.value(1), lines.value(2).toInt(), lines.value(3), lines.value(4), lines.value(5),
            !lines.value(6).isEmpty()};
    }

    static void open(const QString& address) { Launch::address(Address::parse(address).value()); }
};

TEST_F(LaunchDesktopTests, startsWhatIsAskedForApartFromUsAndWithoutAShell)
{
    const QString note = home(u"a note.txt"_s);
    const std::pair<std::function<void()>, QString> cases[] = {
        {[&] {
             Launch::application(u"editor"_s, {note, u"/$(id);`id`"_s});
         },
            u"<editor><%1></$(id);`id`>"_s.arg(note)},
        {[] { Launch::application(u"org.test.OnTheBus"_s); }, u"<org.test.OnTheBus>"_s}, // which doesn't know it
        {[] { Launch::application(u"console"_s); }, u"<console><in a terminal>"_s},
        {[&] { Launch::file(note); }, u"<editor><%1>"_s.arg(note)},
        {[] { Launch::file(pathFromBytes(home(u"old "_s).toUtf8() + "\xE9.txt")); },
            u"<editor><%1>"_s.arg(home(u"old \uFFFD.txt"_s))},
        {[&] { open(QUrl::fromLocalFile(note).toString(QUrl::FullyEncoded)); }, u"<editor><%1>"_s.arg(note)},
        {[] { open(u"HTTPS://a.example/?q=$(id)%20'b'&c"_s); }, u"<browser><HTTPS://a.example/?q=$(id)%20'b'&c>"_s},
        {[] { Launch::defaultApplication(u"text/calendar"_s); }, u"<calendar>"_s},
        {Launch::desktopSettings, u"<xfce-settings-manager>"_s},
        {Launch::startupSettings, u"<xfce-session-settings>"_s},
    };
    for (const auto& [launch, arguments] : cases) {
        SCOPED_TRACE(arguments.toStdString());
        const Start start = started(launch);
        EXPECT_EQ(start.arguments, arguments);
        EXPECT_EQ(start.folder, QDir::homePath());
        EXPECT_NE(start.session, ::getsid(0)) << "Ctrl+C in our terminal would end it";
        EXPECT_EQ(start.output, u"/dev/null"_s);
        EXPECT_EQ(start.token, QString());
        EXPECT_EQ(start.startupID, QString()) << "it would pass it on to what is started there later";
    }
    EXPECT_EQ(started([] { Launch::application(u"builder"_s); }).folder, u"/usr"_s);
}

// Else systemd would end it with Dravlin, or what it starts at once.
TEST_F(LaunchDesktopTests, givesEachProgramAUnitOfItsOwn)
{
    if (Files::read(u"/proc/self/cgroup"_s, 10'000).contains("/session-"))
        GTEST_SKIP() << "this desktop gives programs none";
    const QString name = u"org.freedesktop.systemd1"_s, path = u"/org/freedesktop/systemd1"_s;
    const QString interface = name + ".Manager"_L1, method = u"StartTransientUnit"_s;
    const Companion systemd(u"/usr/bin/python3"_s, {u"-m"_s, u"dbusmock"_s, name, path, interface});
    const auto ask = [&](const QString& question, const QStringList& arguments) {
        return outputOf(u"/usr/bin/gdbus"_s,
            QStringList{u"call"_s, u"--session"_s, u"--dest"_s, name, u"--object-path"_s, path, u"--method"_s,
                "org.freedesktop.DBus.Mock."_L1 + question}
                + arguments);
    };
    const QString move = home(u"move"_s);
    const QString answer = u"import time; time.sleep(0.1); open('%1', 'w'); raise OSError()"_s.arg(move);
    ASSERT_TRUE(comesTrue([&] {
        return !ask(u"AddMethod"_s, {interface, method, u"ssa(sv)a(sa(sv))"_s, u"o"_s, answer}).isEmpty();
    }));
    const std::pair<QByteArray, QByteArray> cases[] = {
        {"editor", "editor"},
        {"console", "console"}, // in a terminal
        {"org.test.OnTheBus", "org.test.OnTheBus"}, // which doesn't know it
        {"a-name (2)", R"(a\\x2dname\\x20\\x282\\x29)"},
        {koreanName, QByteArray(R"(\\xea\\xb0\\x80)").repeated(16)},
    };
    for (const auto& [application, unit] : cases) {
        QFile::remove(move);
        const Start start = started([&] { Launch::application(QString::fromUtf8(application)); });
        EXPECT_TRUE(start.isAfterMove) << application.toStdString();
        const QByteArray process = QByteArray::number(start.session); // the first of its session
        const QByteArray call = "<'app-dravlin-" + unit + '-' + process + ".scope'>, <'fail'>, <[('PIDs', <[uint32 "
            + process + "]>), ('Slice', <'app.slice'>)";
        EXPECT_TRUE(comesTrue([&] { return ask(u"GetMethodCalls"_s, {method}).contains(call); }))
            << call.toStdString() << "\nbut: " << ask(u"GetMethodCalls"_s, {method}).toStdString();
    }
}

TEST_F(LaunchDesktopTests, opensFilesOnKdeInWhatADoubleClickOpensThemIn)
{
    qputenv("XDG_CURRENT_DESKTOP", "KDE");
    const auto restore = qScopeGuard([] { qputenv("XDG_CURRENT_DESKTOP", "XFCE"); });
    const QString note = home(u"a note.txt"_s);
    const QString source = home(u"a source.cpp"_s);
    Files::write(source, "int main() { }");
    const QString list = home(u"list"_s), sourceToBe = home(u"new.cpp"_s);
    for (const QString& empty : {list, sourceToBe})
        Files::write(empty, "");
    for (const QString& file : {note, source, list, sourceToBe})
        EXPECT_EQ(started([&] { Launch::file(file); }).arguments, u"<letters><%1>"_s.arg(file));
    Files::createFolder(home(u".config"_s));
    Files::write(home(u".config/mimeapps.list"_s), "[Default Applications]\ntext/plain=editor.desktop\n");
    EXPECT_EQ(started([&] { Launch::file(note); }).arguments, u"<editor><%1>"_s.arg(note)) << "the user wants it";
    QFile::remove(home(u".config/mimeapps.list"_s));
}

TEST_F(LaunchDesktopTests, letsWhatRunsAlreadyComeToTheFront)
{
    for (const QString& name : {u"painter"_s, u"systemsettings"_s, u"kcm_autostart"_s}) {
        const Start start = started([&] { Launch::application(name); });
        EXPECT_TRUE(start.startupID.contains("_TIME"_L1)) << name.toStdString();
    }
    const RunningCompositor compositor(u"org_kde_plasma_window_management"_s);
    EXPECT_EQ(started([] { open(u"https://a.example"_s); }).token, u"granted"_s);
}

// Else Xfce's leaves the keyboard to the program in front.
TEST_F(LaunchDesktopTests, asksForThemOnceTheWindowManagerHasHeardOfTheKey)
{
    QWindow launcher;
    const auto window = xcb_window_t(launcher.winId());
    X11::waitForQt(); // now others know it, too
    X11::Connection windowManager;
    constexpr quint32 changes = XCB_EVENT_MASK_PROPERTY_CHANGE;
    xcb_change_window_attributes(windowManager, window, XCB_CW_EVENT_MASK, &changes);
    const xcb_atom_t timeOfKey = windowManager.atom("_NET_WM_USER_TIME"); // by its answer, the server knows the mask
    auto* const qt = qGuiApp->nativeInterface<QNativeInterface::QX11Application>()->connection();
    constexpr quint32 time = 1;
    xcb_change_property(qt, XCB_PROP_MODE_REPLACE, window, timeOfKey, XCB_ATOM_CARDINAL, 32, 1, &time);

    const QByteArray token = startToken();
    const auto heard = windowManager.nextEvent(QDeadlineTimer(5000));
    ASSERT_TRUE(heard);
    EXPECT_GE(token.sliced(token.indexOf("_TIME") + 5).toUInt(),
        reinterpret_cast<const xcb_property_notify_event_t&>(*heard).time);
}

TEST_F(LaunchDesktopTests, saysWhyNothingWasStarted)
{
    QFile::link(home(u"gone.txt"_s), home(u"link.txt"_s));
    const std::pair<std::function<void()>, QString> cases[] = {
        {[] { Launch::file(home(u"gone.txt"_s)); }, u"The file or folder doesn’t exist."_s},
        {[] { Launch::file(home(u"link.txt"_s)); }, u"It links to something that doesn’t exist."_s},
        {[] { Launch::file(QDir::homePath()); }, u"No file manager is installed."_s},
        {[] { open(u"htps://a"_s); }, u"None of your applications opens addresses with “htps:”."_s},
    };
    for (const auto& [launch, reason] : cases) {
        try {
            launch();
            ADD_FAILURE() << reason.toStdString();
        } catch (const AnyError& error) {
            EXPECT_EQ(error.sentence(), reason);
        }
    }

    using enum LaunchError;
    EXPECT_EQ(errorOf<LaunchError>([] { Launch::application(u"nothing"_s); }), noApplication);
    EXPECT_EQ(errorOf<LaunchError>([] { Launch::file(home(u"gone.txt"_s)); }), failed);
    EXPECT_EQ(errorOf<LaunchError>([] { Launch::file(QDir::homePath()); }), noApplication);
    for (const QString& address : {u"unknown://a"_s, u"deaf://a"_s, u"--option"_s})
        EXPECT_EQ(errorOf<LaunchError>([&] { open(address); }), noApplication) << address.toStdString();
    EXPECT_EQ(errorOf<LaunchError>([] { Launch::defaultApplication(u"text/vcard"_s); }), noApplication)
        << "the editor takes every text";

    QFile::remove(home(u"system/applications/xfce-settings-manager.desktop"_s));
    EXPECT_EQ(errorOf<LaunchError>(Launch::desktopSettings), noApplication) << "the other is for another desktop";
}

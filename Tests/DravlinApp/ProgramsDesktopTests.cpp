#include "Support/Programs.h"
#include "Support/Testing.h"
#include "System/Installation.h"

#include <QDir>

#include <csignal>

using namespace Qt::StringLiterals;

namespace {

QString programPath(const QString& name) { return qEnvironmentVariable("DRAVLIN_PROGRAMS") + u'/' + name; }

void start(QProcess& program, const QString& name)
{
    program.setProcessChannelMode(QProcess::ForwardedErrorChannel);
    program.start(programPath(name), QStringList());
    ASSERT_TRUE(program.waitForStarted());
}

void expectCleanEnd(QProcess& program)
{
    ASSERT_TRUE(program.waitForFinished(60'000));
    EXPECT_EQ(program.exitStatus(), QProcess::NormalExit);
    EXPECT_EQ(program.exitCode(), 0);
}

void startLauncher(QProcess& program)
{
    start(program, u"Dravlin"_s);
    // It has its window from the start, and shows it when it is called.
    ASSERT_TRUE(windowComes(u"Dravlin"_s));
}

}

TEST(ProgramsDesktopTests, launcherEndsOnTerminationSignals)
{
    for (const int signal : {SIGTERM, SIGINT, SIGHUP}) {
        QProcess launcher;
        startLauncher(launcher);
        ::kill(pid_t(launcher.processId()), signal);
        expectCleanEnd(launcher);
    }
}

// Each would cost every start time and memory. Most runs ask neither a server nor a calendar, and on most desktops Qt
// takes its theme from GTK where a program lets it.
TEST(ProgramsDesktopTests, launcherStartsWithoutTLSEvolutionAndGTK)
{
    QProcess launcher;
    startLauncher(launcher);
    const QByteArray loaded = outputOf(u"cat"_s, {u"/proc/%1/maps"_s.arg(launcher.processId())});
    EXPECT_TRUE(loaded.contains("libQt6Core"));
    EXPECT_FALSE(loaded.contains("/plugins/tls/"));
    EXPECT_FALSE(loaded.contains("libedataserver") || loaded.contains("libical"));
    EXPECT_FALSE(loaded.contains("libgtk"));
    launcher.terminate();
    expectCleanEnd(launcher);
}

TEST(ProgramsDesktopTests, builtAndInstalledCopiesFindTheirOwnHelpers)
{
    const QString name = u"DravlinSDKHost"_s;
    const Installation built{programPath(u"Dravlin"_s)};
    EXPECT_FALSE(built.isPackaged());
    EXPECT_EQ(built.helperPath(name), programPath(name));

    const QDir prefix(QDir::home().filePath(u"a prefix"_s));
    outputOf(u"cmake"_s, {u"--install"_s, programPath({}), u"--prefix"_s, prefix.path()});
    const Installation installed{prefix.filePath(u"bin/Dravlin"_s)};
    EXPECT_TRUE(QFile::exists(installed.programFile) && installed.isPackaged());
    EXPECT_EQ(installed.helperPath(name), prefix.filePath("libexec/dravlin/"_L1 + name));
    EXPECT_TRUE(QFileInfo(installed.helperPath(name)).isExecutable());
    EXPECT_TRUE(QFileInfo(installed.helperPath(u"DravlinAgendaReader"_s)).isExecutable());

    for (const QString& copy : {u"bin/Dravlin-old"_s, u"elsewhere/Dravlin"_s, u"home/bin/Dravlin"_s})
        EXPECT_FALSE(Installation{prefix.filePath(copy)}.isPackaged()) << copy.toStdString();
}

TEST(ProgramsDesktopTests, scriptHelperEndsWithoutARequest)
{
    QProcess helper;
    start(helper, u"DravlinExtensionHost"_s);
    helper.closeWriteChannel();
    expectCleanEnd(helper);
}

// The tests of keys and passwords rely on it.
TEST(ProgramsDesktopTests, testDesktopHasAnUnlockedKeyring)
{
    QProcess keyring;
    keyring.start(u"secret-tool"_s, {u"store"_s, u"--label=Test"_s, u"purpose"_s, u"test"_s});
    keyring.write("secret");
    keyring.closeWriteChannel();
    expectCleanEnd(keyring);
    keyring.start(u"secret-tool"_s, {u"lookup"_s, u"purpose"_s, u"test"_s});
    expectCleanEnd(keyring);
    EXPECT_EQ(keyring.readAllStandardOutput(), "secret");
}

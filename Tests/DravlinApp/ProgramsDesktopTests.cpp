#include "Support/Testing.h"

#include <QProcess>

#include <csignal>

using namespace Qt::StringLiterals;

namespace {

QString programPath(const QString& name) { return qEnvironmentVariable("DRAVLIN_PROGRAMS") + u'/' + name; }

// What a person at the keyboard does. Gives the tool's answer.
QString xdotool(const QStringList& arguments)
{
    QProcess tool;
    tool.start(u"xdotool"_s, arguments);
    EXPECT_TRUE(tool.waitForFinished(20'000)) << arguments.join(u' ').toStdString();
    return QString::fromUtf8(tool.readAllStandardOutput()).trimmed();
}

void start(QProcess& program, const QString& name)
{
    program.setProcessChannelMode(QProcess::ForwardedErrorChannel);
    program.start(programPath(name), QStringList());
    ASSERT_TRUE(program.waitForStarted());
}

void expectCleanEnd(QProcess& program)
{
    ASSERT_TRUE(program.waitForFinished(20'000));
    EXPECT_EQ(program.exitStatus(), QProcess::NormalExit);
    EXPECT_EQ(program.exitCode(), 0);
}

void startLauncher(QProcess& program)
{
    start(program, u"Dravlin"_s);
    const QString window = xdotool({u"search"_s, u"--sync"_s, u"--onlyvisible"_s, u"--name"_s, u"^Dravlin$"_s});
    xdotool({u"windowfocus"_s, u"--sync"_s, window});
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

TEST(ProgramsDesktopTests, helpersEndWithoutARequest)
{
    for (const QString& name : {u"DravlinExtensionHost"_s, u"DravlinSDKHost"_s}) {
        QProcess helper;
        start(helper, name);
        helper.closeWriteChannel();
        expectCleanEnd(helper);
    }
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

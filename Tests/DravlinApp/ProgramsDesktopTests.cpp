#include "Support/Programs.h"
#include "Support/Testing.h"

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
    ASSERT_TRUE(program.waitForFinished(20'000));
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

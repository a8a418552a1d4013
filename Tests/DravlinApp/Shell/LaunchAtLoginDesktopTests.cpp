#include "Applications/Launch.h"
#include "Base/Files.h"
#include "DravlinApp/Shell/RunningDravlin.h"

#include <QDir>

// A copy as "cmake --install" puts it, in a folder whose name means something to a shell and to a desktop entry.
class LaunchAtLoginDesktopTests : public RunningDravlin {
protected:
    const QString entry = QDir::home().filePath(u".config/autostart/com.quenzel.dravlin.desktop"_s);
    const QString installed = prefix() + "/bin/Dravlin"_L1;

    static QString prefix() { return QDir::home().filePath(uR"(my "own" $HOME \folder)"_s); }

    static void SetUpTestSuite()
    {
        const QString plain = QDir::home().filePath(u"plain"_s);
        outputOf(u"cmake"_s, {u"--install"_s, qEnvironmentVariable("DRAVLIN_PROGRAMS"), u"--prefix"_s, plain});
        ASSERT_TRUE(QDir().rename(plain, prefix()));
    }

    static QByteArray state(const QString& program)
    {
        return outputOf(program, {u"--m8-launch-at-login-status"_s}).trimmed();
    }

    void TearDown() override { } // each Dravlin has ended by then

    // From its start to its end.
    void runOnce(const QString& program)
    {
        m_dravlin.start(program, QStringList());
        ASSERT_TRUE(windowComes(u"Dravlin"_s));
        outputOf(program, {}); // it answers when all has started
        ASSERT_TRUE(opens());
        quit();
    }
};

TEST_F(LaunchAtLoginDesktopTests, anInstalledCopyAddsItselfOnceAndLeavesTheRestToTheUser)
{
    runOnce(dravlin);
    EXPECT_FALSE(QFile::exists(entry)) << "a copy in the build folder touches nothing";
    EXPECT_EQ(state(dravlin), "unavailable");

    EXPECT_EQ(state(installed), "disabled");
    runOnce(installed);
    EXPECT_EQ(state(installed), "enabled");
    EXPECT_EQ(outputOf(u"desktop-file-validate"_s, {entry}), "");

    const QByteArray written = Files::read(entry, 10'000);
    const std::pair<QByteArray, QByteArray> cases[] = {
        // As the desktops' settings switch it off.
        {written + "Hidden=true\n", "requires-approval"},
        {written + "X-GNOME-Autostart-enabled=false\n", "requires-approval"},
        // As some of them make an entry of their own.
        {"[Desktop Entry]\nType=Application\nName=Dravlin\nExec=true\n", "enabled"},
        {"[Desktop Entry]\nType=Application\nName=Dravlin\nExec=/gone/Dravlin\n", "not-found"},
    };
    for (const auto& [contents, expected] : cases) {
        Files::write(entry, contents);
        runOnce(installed);
        EXPECT_EQ(state(installed), expected);
        EXPECT_EQ(Files::read(entry, 10'000), contents);
    }
    ASSERT_TRUE(QFile::remove(entry));
    runOnce(installed);
    EXPECT_EQ(state(installed), "disabled");
}

TEST_F(LaunchAtLoginDesktopTests, startsAtLoginWithoutAWindow)
{
    FirstRunExperienceStore().reset();
    EXPECT_EQ(outputOf(installed, {u"--m8-launch-at-login-ensure"_s}).trimmed(), "enabled");
    Launch::desktopEntry(entry);
    ASSERT_TRUE(windowComes(u"Dravlin"_s));
    outputOf(installed, {}); // it answers when all has started
    ASSERT_TRUE(opens());
    press(u"Escape"_s);
    EXPECT_TRUE(givesWay());
    EXPECT_EQ(xdotool({u"search"_s, u"--onlyvisible"_s, u"--name"_s, u"Welcome"_s}), "");

    outputOf(installed, {u"--at-login"_s}); // as a session that was saved starts it, too
    press(u"alt+space"_s);
    ASSERT_TRUE(opens()) << "it was still hidden";
    xdotool({u"type"_s, u"quit dravlin"_s});
    press(u"Return"_s);
    EXPECT_TRUE(comesTrue([] { return outputOf(u"xdotool"_s, {u"search"_s, u"--name"_s, u"^Dravlin$"_s}).isEmpty(); }));
}

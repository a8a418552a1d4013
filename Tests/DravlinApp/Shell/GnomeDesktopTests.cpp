#include "Base/Files.h"
#include "Base/UserFolders.h"
#include "Desktop/SyntheticKeys.h"
#include "DravlinApp/Shell/RunningDravlin.h"
#include "Support/GnomeUser.h"
#include "Support/ScreenReader.h"
#include "X11/Keyboard.h"

#include <QLabel>

using namespace Qt::StringLiterals;

namespace {

// The daily way on GNOME's Wayland desktop, from the welcome on. Since version 48 that gives Dravlin its keys; before,
// a key of the desktop runs Dravlin.
class GnomeDesktopTests : public testing::Test {
protected:
    void SetUp() override
    {
        if (qEnvironmentVariable("DRAVLIN_DESKTOP") != "GNOME"_L1)
            GTEST_SKIP() << "DRAVLIN_DESKTOP=GNOME isn't set";
        m_user.emplace();
        m_user->ask("Main.overview.hide()");
        openSettings();
        QDir::home().mkpath(u"Projects"_s);
        for (const QString& name : {u"letter"_s, u"draft"_s, u"plan"_s})
            Files::write(document(name), "\n");
        if (!givesKeys)
            m_mediaKeys.start(u"/usr/libexec/gsd-media-keys"_s, QStringList());
        m_dravlin.start(dravlin, QStringList());
        ASSERT_TRUE(m_user->soon([this] {
            if (bringToFront("Add Keyboard Shortcuts")) // the first time
                m_user->press({"Alt_L", "a"});
            return countHotKeys() > 0;
        }));
        if (FirstRunExperienceStore().shouldPresent()) // at the first test
            takeAltSpace();
        // It is ready when it answers a second start with its launcher.
        ASSERT_TRUE(windowComes(u"Dravlin"_s));
        outputOf(dravlin, {});
        ASSERT_TRUE(launcherComes());
        ASSERT_TRUE(m_user->soon([this] {
            m_user->press({"Escape"});
            return m_user->titleInFront() != launcher;
        }));
    }
    void TearDown() override
    {
        for (QProcess* const program : {&m_dravlin, &m_mediaKeys}) {
            program->terminate();
            program->waitForFinished();
        }
        EXPECT_TRUE(!m_user || m_user->soon([this] { return countHotKeys() == 0; }));
    }

    // Its settings begin as after its installation: it keeps Alt+Space for a menu.
    void openSettings()
    {
        const QDir desktop = QFileInfo(qEnvironmentVariable("XDG_RUNTIME_DIR")).dir();
        const QString settings = u".config/dconf"_s;
        QDir::home().mkpath(u".config"_s);
        QFile::link(desktop.filePath(settings), QDir::home().filePath(settings));
        qputenv("GSETTINGS_BACKEND", "dconf");
    }

    void takeAltSpace()
    {
        ASSERT_TRUE(m_user->hasInFront("Welcome to Dravlin"));
        ScreenReader reader;
        m_user->press({"Tab"});
        EXPECT_TRUE(reader.hears(u"Use Alt+Space"_s));
        const int hotKeys = countHotKeys();
        m_user->press({"space"});
        EXPECT_TRUE(reader.hears(u"Open instantly. Press Alt+Space from anywhere to open the Launcher."_s));
        // Another part of GNOME takes the key for it a little later.
        EXPECT_TRUE(givesKeys || m_user->soon([&] { return countHotKeys() > hotKeys; }));
        m_user->press({"Escape"});
    }

    // On a busy machine, windows come without the keyboard.
    bool bringToFront(const QByteArray& title)
    {
        m_user->ask("global.get_window_actors().map(actor => actor.meta_window).find(window => window.title === '"
            + title + "')?.activate(0)");
        return m_user->titleInFront().contains(title);
    }

    int countHotKeys() { return m_user->ask("Main.shellDBusService._grabbedAccelerators.size").toInt(); }

    static QString document(const QString& name) { return QDir::home().filePath("Projects/"_L1 + name + ".txt"_L1); }

    // By the letter of the button, which is deaf at first.
    void agree(const char* question, const char* letter)
    {
        ASSERT_TRUE(m_user->hasInFront(question));
        EXPECT_TRUE(m_user->soon([&] {
            const bool isGone = !m_user->titleInFront().contains(question);
            if (!isGone)
                m_user->press({"Alt_L", letter});
            return isGone;
        }));
    }

    // GNOME says so a little too early, and what is typed until then is lost.
    testing::AssertionResult launcherComes()
    {
        const auto result = m_user->hasInFront(launcher);
        if (!result || m_user->soon([this] { return !m_user->textInFront().isNull(); }))
            return result;
        return testing::AssertionFailure() << "no field has the keyboard";
    }

    // The keys stay down until it is there.
    void openLauncher()
    {
        m_user->hold({"Alt_L", "space"});
        EXPECT_TRUE(launcherComes());
        m_user->letGo({"Alt_L", "space"}); // the space bar first
        SyntheticKeys::waitForReleasedKeys(); // the news of it takes its time on a busy machine
    }

    void run(const QByteArray& typed)
    {
        openLauncher();
        m_user->type(typed);
        m_user->press({"Return"});
    }

    const bool givesKeys =
        QFile::exists(u"/usr/share/dbus-1/services/org.gnome.Settings.GlobalShortcutsProvider.service"_s);
    static constexpr const char* launcher = "\"Dravlin\"";
    static constexpr const char* mayPressKeys = "Remote "; // GNOME's question
    std::optional<GnomeUser> m_user;
    QProcess m_dravlin;
    QProcess m_mediaKeys;
};

}

TEST_F(GnomeDesktopTests, takesEachLetterAfterALogin)
{
    if (!givesKeys) // it keeps them in the overview, with which a login begins
        m_user->ask("Main.overview.show()");
    openLauncher();
    m_user->type("12 km");
    if (!givesKeys) { // there the key leads back to what was typed
        m_user->ask("Main.overview.show()");
        openLauncher();
    }
    m_user->type(" to mi");
    EXPECT_TRUE(m_user->seesText("12 km to mi"));
}

TEST_F(GnomeDesktopTests, hidesTheLauncherByItsKey)
{
    openLauncher(); // by a key that is held for a while
    m_user->type("12 km");
    EXPECT_TRUE(m_user->seesText("12 km"));
    m_user->press({"Alt_L", "space"});
    EXPECT_TRUE(m_user->soon([this] { return !m_user->titleInFront().contains(launcher); }));
}

TEST_F(GnomeDesktopTests, hasItsKeyAgainAfterALoginOnALaterGnome)
{
    if (givesKeys)
        GTEST_SKIP() << "This is a later one";
    const int hotKeys = countHotKeys();
    outputOf(u"gsettings"_s, {u"reset"_s, u"org.gnome.settings-daemon.plugins.media-keys"_s, u"custom-keybindings"_s});
    ASSERT_TRUE(m_user->soon([&] { return countHotKeys() < hotKeys; }));
    m_dravlin.terminate();
    m_dravlin.waitForFinished();
    m_dravlin.start(dravlin, QStringList());
    ASSERT_TRUE(m_user->soon([&] { return countHotKeys() == hotKeys; }));
    openLauncher();
}

TEST_F(GnomeDesktopTests, letsGoOfALostKeyOnceNoModifierIsHeld)
{
    openLauncher();
    m_user->hold({"Shift_L", "space"});
    X11::Connection connection;
    const X11::Keyboard keyboard(connection);
    EXPECT_TRUE(m_user->soon([&] { return !keyboard.otherHeldKeys().isEmpty(); }));
    std::stop_source stopped;
    stopped.request_stop();
    keyboard.letGoOfLostKeys(stopped.get_token());
    EXPECT_FALSE(keyboard.heldModifiers().isEmpty());
    m_user->letGo({"Shift_L"});
    keyboard.letGoOfLostKeys({});
    EXPECT_TRUE(keyboard.otherHeldKeys().isEmpty());
    m_user->letGo({"space"});
}

TEST_F(GnomeDesktopTests, pastesIntoANativeProgram)
{
    run("letter");
    ASSERT_TRUE(m_user->hasInFront("letter.txt"));
    run("12 km to mi");
    ASSERT_TRUE(m_user->hasInFront(mayPressKeys));
    m_user->press({"Tab"});
    m_user->press({"space"});
    agree(mayPressKeys, "s");
    ASSERT_TRUE(m_user->hasInFront("letter.txt"));
    EXPECT_TRUE(m_user->seesText("7.456454307 mi"));
}

TEST_F(GnomeDesktopTests, bringsARunningProgramToTheFront)
{
    run("draft");
    ASSERT_TRUE(m_user->hasInFront("draft.txt"));
    QLabel other(u"Another program"_s);
    other.setWindowTitle(other.text());
    other.show();
    ASSERT_TRUE(m_user->soon([this] { return bringToFront("Another program"); }));
    run("plan");
    EXPECT_TRUE(m_user->hasInFront("plan.txt"));
}

TEST_F(GnomeDesktopTests, opensTheLauncherWhereThePointerIs)
{
    QLabel other(u"Another program"_s); // for X11, which hears nothing of a pointer that has left it
    other.setWindowTitle(other.text());
    other.setGeometry(100, 100, 400, 300);
    other.show();
    ASSERT_TRUE(m_user->soon([this] { return bringToFront("Another program"); }));
    ASSERT_TRUE(m_user->soon([&] { // a window that has just come may miss the first time
        m_user->pointTo(other.geometry().center());
        return other.underMouse();
    }));
    m_user->pointTo({2290, 10});
    openLauncher();
    EXPECT_TRUE(m_user->soon([this] { return m_user->ask("global.display.focus_window.get_monitor()") == "1"; }));
}

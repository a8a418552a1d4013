#include "Settings/FirstRunExperienceController.h"

#include "Desktop/GlobalHotKeys.h"
#include "DravlinApp/OpenPage.h"
#include "DravlinApp/Shell/RunningDravlin.h"
#include "Support/DesktopUser.h"
#include "Support/LauncherKeyOfAnother.h"
#include "Support/ScreenReader.h"
#include "System/OwnOfDesktop.h"

using namespace Qt::StringLiterals;

TEST(FirstRunExperienceDesktopTests, promisesNoKeyThatIsTaken)
{
    std::optional<LauncherKeyOfAnother> other(std::in_place);
    GlobalHotKeys hotKeys;
    EXPECT_EQ(errorOf<HotKeyError>([&] { hotKeys.add(u"⌥ Space"_s, [] {}); }), HotKeyError::heldByAnotherProgram);

    FirstRunExperienceController welcome(FirstRunExperienceStore(u"test.welcome"_s), {}, {});
    welcome.show();
    const auto comesToPromise = [&welcome](bool isPromise) {
        const QString promise = u"Press Alt+Space from anywhere to open the Launcher."_s;
        const auto labels = welcome.findChildren<QLabel*>();
        return comesTrue([&] {
            const QString spoken = welcome.focusWidget()->accessibleDescription();
            const bool isShown =
                std::ranges::any_of(labels, [&](const QLabel* label) { return label->text() == spoken; });
            return isShown && (spoken == promise) == isPromise;
        });
    };
    EXPECT_TRUE(comesToPromise(false));
    other.reset();
    EXPECT_TRUE(comesTrue([&] {
        hotKeys.tryRefusedAgain();
        return !GlobalHotKeys::isAltSpaceTaken();
    }));
    QEvent comesBack(QEvent::WindowActivate);
    QCoreApplication::sendEvent(&welcome, &comesBack);
    EXPECT_TRUE(comesToPromise(true));
}

TEST(FirstRunExperienceDesktopTests, leavesTheReminderOfATakenKeyToTheNextStart)
{
    const LauncherKeyOfAnother other;
    const FirstRunExperienceStore reminder(
        UserFolders::dravlin, ownOfDesktop(UserFolders::dravlin, u"productExperience.hotKeyHolderVersion"_s));
    reminder.reset();
    FirstRunExperienceStore().reset();
    QProcess program;
    program.start(dravlin, QStringList());
    EXPECT_TRUE(comesTrue([] { return activeTitle() == "Welcome to Dravlin"; }));
    EXPECT_TRUE(reminder.shouldPresent());
    press(u"Return"_s);
    EXPECT_TRUE(comesTrue([] { return activeTitle() != "Welcome to Dravlin"; }));
    program.terminate();
    EXPECT_TRUE(program.waitForFinished());

    program.start(dravlin, QStringList());
    EXPECT_TRUE(comesTrue([&reminder] { return !reminder.shouldPresent(); }));
    program.terminate();
    EXPECT_TRUE(program.waitForFinished());
}

TEST(FirstRunExperienceDesktopTests, takesTheKeyThatTheDesktopKeeps)
{
    if (qEnvironmentVariable("DRAVLIN_DESKTOP") != "XFCE"_L1)
        GTEST_SKIP() << "DRAVLIN_DESKTOP=XFCE isn't set";
    for (const QString& desktop : {u"XFCE"_s, u"LXQt"_s}) { // which has Xfce's window manager on Debian
        outputOf(u"xfconf-query"_s, // as on a new Xfce
            {u"--channel"_s, u"xfce4-keyboard-shortcuts"_s, u"--property"_s, u"/xfwm4/custom/<Alt>space"_s,
                u"--create"_s, u"--type"_s, u"string"_s, u"--set"_s, u"popup_menu_key"_s});
        FirstRunExperienceStore().reset();
        DesktopUser user;
        EXPECT_TRUE(comesTrue([&user] { return user.isHotKeyTaken(); }));
        QProcess program;
        program.start(u"env"_s, {u"XDG_CURRENT_DESKTOP="_s + desktop, dravlin});
        EXPECT_TRUE(comesTrue([] { return activeTitle() == "Welcome to Dravlin"; }));
        ScreenReader reader;
        press(u"Tab"_s);
        EXPECT_TRUE(reader.hears(u"Use Alt+Space"_s));
        press(u"space"_s);
        EXPECT_TRUE(reader.hears(u"Open instantly. Press Alt+Space from anywhere to open the Launcher."_s));
        press(u"Escape"_s);
        press(u"alt+space"_s);
        EXPECT_TRUE(opens());
        program.terminate();
        EXPECT_TRUE(program.waitForFinished());
    }
}

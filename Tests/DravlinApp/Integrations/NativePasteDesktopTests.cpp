#include "Desktop/KeyboardPortal.h"
#include "DravlinApp/Actions/TestLauncher.h"
#include "DravlinApp/Launcher/LauncherTesting.h"
#include "DravlinApp/OtherWindow.h"
#include "Rows/LauncherRows.h"
#include "Support/TestPortal.h"

using namespace Qt::StringLiterals;
using State = TestLauncher::State;

// Here X11 has no active window, as when the user works in a native one. One test alone, since the desktop is asked
// once in a launch.
class NativePasteDesktopTests : public LauncherTesting { };

TEST_F(NativePasteDesktopTests, pressesTheDesktopsKeysOnceTheUserAllowsIt)
{
    std::optional<TestPortal> portal(std::in_place, TestPortal::Answer::none, 2);
    const StoredClipboardItem item = storage->item(copyText(u"copied before"_s)).value();
    TestLauncher launcher{services()};
    launcher.target = ApplicationWindow{.isNative = true};
    const auto paste = [&] { performAction(LauncherAction::primary, {item}, launcher); };
    const QString byHand = u"Copied. Press Escape, then Ctrl+V to paste it."_s;

    paste();
    EXPECT_TRUE(launcher.says(u"Copied. Allow the keyboard in your desktop's question, then press Enter again."_s));
    EXPECT_EQ(launcher.state, State::open);
    portal->allow();
    paste();
    EXPECT_TRUE(launcher.says(u"Pasted"_s));
    EXPECT_EQ(launcher.state, State::hidden);
    const auto pressed = [&] { return portal->calls().count("NotifyKeyboardKeycode"); };
    ASSERT_TRUE(comesTrue([&] { return pressed() == 4; }));
    for (const char* key : {" 29, 1)", " 47, 1)", " 47, 0)", " 29, 0)"})
        EXPECT_EQ(portal->calls().count(key), 1) << key << '\n' << portal->calls().toStdString();

    {
        OtherWindow keepsTheKeyboard;
        keepsTheKeyboard.opened();
        paste();
        EXPECT_TRUE(launcher.says(byHand));
        EXPECT_EQ(launcher.state, State::open);
        EXPECT_EQ(pressed(), 4);
    }

    portal->endSession(); // as GNOME does when it locks the screen
    EXPECT_TRUE(comesTrue([&] {
        KeyboardPortal::access();
        return portal->calls().count("\nStart ") == 2;
    }));
    EXPECT_TRUE(portal->calls().contains("'restore_token': <'remembered'>"));
    paste();
    EXPECT_TRUE(launcher.says(u"Pasted"_s));

    portal.reset();
    launcher.state = State::open;
    EXPECT_TRUE(comesTrue([] { return KeyboardPortal::access() == KeyboardPortal::Access::refused; }));
    paste();
    EXPECT_TRUE(launcher.says(byHand));
    EXPECT_EQ(launcher.state, State::open);
}

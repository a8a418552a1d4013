#include "Desktop/KeyboardPortal.h"
#include "DravlinApp/Actions/TestLauncher.h"
#include "DravlinApp/Launcher/LauncherTesting.h"
#include "DravlinApp/OtherWindow.h"
#include "DravlinApp/Viewer.h"
#include "Recording/LastCopy.h"
#include "Rows/LauncherRows.h"
#include "Support/Copying.h"
#include "Support/TestPortal.h"

using namespace Qt::StringLiterals;
using State = TestLauncher::State;

// Here X11 has no active window, as when the user works in a native one.
class NativePasteDesktopTests : public LauncherTesting { };

TEST_F(NativePasteDesktopTests, pressesTheDesktopsKeysOnceTheUserAllowsIt)
{
    std::optional<TestPortal> portal(std::in_place, TestPortal::Answer::none, 2);
    const QString text = copyText(u"copied before"_s);
    const QString file = copy(ClipboardFileURLContent{*Address::parse(u"file:///etc/hosts"_s)});
    TestLauncher launcher{services()};
    launcher.target = ApplicationWindow{.isNative = true};
    const auto paste = [&](const QString& copied) {
        launcher.takeKeyboardBack();
        performAction(LauncherAction::primary, {storage->item(copied).value()}, launcher);
    };
    const auto lastKeys = [&] {
        QByteArrayList keys;
        for (const QByteArray& call : portal->calls().trimmed().split('\n').last(4))
            keys.append(call.sliced(call.indexOf("{}") + 4));
        return keys.join(' ');
    };
    const QString byHand = u"Copied. Press Escape, then Ctrl+V to paste it."_s;

    auto isAsked = [&, times = 0]() mutable {
        ++times;
        return comesTrue([&] { return portal->calls().count("\nStart ") == times; });
    };
    paste(text);
    EXPECT_TRUE(isAsked());
    portal->refuse();
    EXPECT_TRUE(launcher.says(byHand));
    EXPECT_EQ(launcher.state, State::open);
    for (int attempt = 1; attempt <= 2; ++attempt) {
        Snippet snippet;
        snippet.content = u"<{{clipboard}}>"_s;
        performAction(LauncherAction::primary, {SnippetMatch{snippet}}, launcher);
        EXPECT_TRUE(isAsked());
        EXPECT_EQ(outputOf(u"xclip"_s, {u"-selection"_s, u"clipboard"_s, u"-out"_s}), "<copied before>");
        portal->refuse();
        EXPECT_TRUE(comesTrue([&] { return !launcher.model().processingResultID(); }));
    }
    paste(file);
    EXPECT_TRUE(isAsked());
    launcher.show(); // as the user does who wants something else
    EXPECT_TRUE(comesTrue([&] { return portal->calls().contains("question closed"); }));
    EXPECT_TRUE(launcher.says(byHand));
    paste(text);
    EXPECT_TRUE(isAsked());
    copyElsewhere("copied while the desktop asks");
    portal->allow();
    EXPECT_TRUE(launcher.says(u"Pasted"_s));
    EXPECT_EQ(launcher.state, State::hidden);
    const QByteArray shiftInsert = "42, 1) 110, 1) 110, 0) 42, 0)";
    EXPECT_TRUE(comesTrue([&] { return lastKeys() == shiftInsert; })) << portal->calls().toStdString();
    EXPECT_EQ(outputOf(u"xclip"_s, {u"-out"_s}), "copied before") << "native terminals take it from there";

    paste(file);
    const QByteArray controlV = "29, 1) 47, 1) 47, 0) 29, 0)";
    EXPECT_TRUE(comesTrue([&] { return lastKeys() == controlV; })) << portal->calls().toStdString();
    EXPECT_TRUE(launcher.says(u"Pasted"_s)) << "until then, it takes a next paste for a second Return";

    {
        OtherWindow keepsTheKeyboard;
        keepsTheKeyboard.opened();
        paste(text);
        EXPECT_TRUE(launcher.says(byHand));
        EXPECT_EQ(launcher.state, State::open);
        EXPECT_EQ(lastKeys(), controlV) << "no key was pressed since";
    }

    portal->endSession();
    EXPECT_TRUE(comesTrue([] { return errorOf<DesktopError>([] { KeyboardPortal::press({1}); }).has_value(); }));
    paste(text);
    EXPECT_TRUE(launcher.says(u"Pasted"_s));
    EXPECT_TRUE(portal->calls().contains("'restore_token': <'remembered'>"));

    EXPECT_FALSE(portal->calls().contains("came without its modifier")) << "a letter is typed in place of a paste";

    portal.reset();
    paste(text);
    EXPECT_TRUE(launcher.says(byHand));
    EXPECT_EQ(launcher.state, State::open);
}

TEST_F(NativePasteDesktopTests, pastesByAnotherKeyWhereAScreenReaderTakesInsert)
{
    TestPortal portal(TestPortal::Answer::allow);
    QProcess reader;
    reader.start(u"/usr/bin/python3"_s, {u"-c"_s, uR"(
from gi.repository import Gio, GLib
Gio.bus_own_name(Gio.BusType.SESSION, 'org.gnome.Orca.KeyboardMonitor', 0, None, lambda *_: print('ready', flush=True), None)
GLib.MainLoop().run()
)"_s});
    ASSERT_TRUE(reader.waitForReadyRead());
    const QString text = copyText(u"copied before"_s);
    TestLauncher launcher{services()};
    launcher.target = ApplicationWindow{.isNative = true};
    auto paste = [&, times = 0]() mutable {
        ++times;
        launcher.takeKeyboardBack();
        performAction(LauncherAction::primary, {storage->item(text).value()}, launcher);
        EXPECT_TRUE(comesTrue([&] { return portal.calls().count(" 135, 1)") == times; }))
            << portal.calls().toStdString();
    };
    paste();
    EXPECT_EQ(outputOf(u"xclip"_s, {u"-selection"_s, u"clipboard"_s, u"-out"_s}), "copied before");
    EXPECT_TRUE(launcher.says(u"Pasted"_s));

    paste(); // into a program that doesn't know this key
    EXPECT_TRUE(launcher.says(u"Copied. Press Ctrl+V to paste it."_s));
    EXPECT_EQ(launcher.state, State::hidden) << "it takes the keyboard from whoever writes on";

    copyElsewhere("copied before");
    ClipboardCaptureEvent last;
    last.changeCount = Pasteboard::general()->changeCount();
    LastCopy::remember(last, {{}, {text}, {}}); // so it stays there, and nobody tells who reads it
    paste();
    EXPECT_TRUE(launcher.says(u"Pasted"_s)) << "whoever is told to paste it by hand has it twice";

    // As after "Laptop" in the screen reader's preferences.
    writeFile(QDir::homePath() + "/.local/share/orca/user-settings.conf"_L1,
        R"({"general": {"orcaModifierKeys": ["Insert"], "startingProfile": ["Default", "default"]},
            "profiles": {"default": {"orcaModifierKeys": ["Caps_Lock"]}}})");
    launcher.takeKeyboardBack();
    performAction(LauncherAction::primary, {storage->item(text).value()}, launcher);
    EXPECT_TRUE(comesTrue([&] { return portal.calls().contains(" 110, 1)"); })) << portal.calls().toStdString();
    EXPECT_TRUE(launcher.says(u"Pasted"_s));
    reader.kill();
    reader.waitForFinished();
}

#include "Integrations/AccessibilityAutoPasteService.h"

#include "Clipboard/ClipboardCapturePolicy.h"
#include "Desktop/KeyboardPortal.h"
#include "DravlinApp/Viewer.h"
#include "GLib/Objects.h"
#include "Pasteboard/Pasteboard.h"
#include "Support/ClipboardOwner.h"
#include "Support/Layouts.h"
#include "Support/Programs.h"
#include "Support/TestPortal.h"
#include "Support/Testing.h"
#include "Support/WindowProperties.h"

#include <QClipboard>
#include <QGuiApplication>
#include <QKeyEvent>
#include <QLineEdit>
#include <QTest>

// This header of C's has a field named after one of our keywords.
#define explicit explicit_
#include <xcb/xkb.h>
#undef explicit

using namespace Qt::StringLiterals;
using namespace AccessibilityAutoPasteService;

namespace {

// Takes keys as most terminals do.
class Terminal final : public QWidget {
public:
    Terminal()
    {
        writeFile(QDir::homePath() + "/.local/share/applications/terminal.desktop"_L1,
            "[Desktop Entry]\nType=Application\nName=Terminal\nExec=sh\nCategories=System;TerminalEmulator;\n");
        show();
        EXPECT_TRUE(QTest::qWaitForWindowActive(this));
    }

    ApplicationWindow window() const { return {quint32(winId()), 0, u"terminal"_s, {}}; }

    QString received;

private:
    void keyPressEvent(QKeyEvent* event) override
    {
        const bool pastes = event->keyCombination() == (Qt::ShiftModifier | Qt::Key_Insert);
        received += pastes ? QGuiApplication::clipboard()->text(QClipboard::Selection) : event->text();
    }
};

// What desktops offer to whoever can't hold two keys at once, or touches some by mistake.
class KeyboardAid {
public:
    explicit KeyboardAid(quint32 aid) { set(aid); }
    ~KeyboardAid() { set(0); }

    bool isOn() const
    {
        const X11::Owned<xcb_xkb_get_controls_reply_t> controls(xcb_xkb_get_controls_reply(
            m_connection, xcb_xkb_get_controls(m_connection, XCB_XKB_ID_USE_CORE_KBD), nullptr));
        return controls && (controls->enabledControls & all) != 0;
    }

private:
    static constexpr quint32 all = XCB_XKB_BOOL_CTRL_SLOW_KEYS | XCB_XKB_BOOL_CTRL_STICKY_KEYS;

    void set(quint32 aid)
    {
        xcb_xkb_use_extension_unchecked(m_connection, XCB_XKB_MAJOR_VERSION, XCB_XKB_MINOR_VERSION);
        const std::array<quint8, 32> repeating = {};
        constexpr quint16 twoKeysEndIt = XCB_XKB_AX_OPTION_TWO_KEYS, slowness = 100;
        xcb_xkb_set_controls(m_connection, XCB_XKB_ID_USE_CORE_KBD, 0, 0, 0, 0, 0, 0, 0, 0, 1, 0, twoKeysEndIt, all,
            aid, XCB_XKB_BOOL_CTRL_SLOW_KEYS | XCB_XKB_BOOL_CTRL_STICKY_KEYS, 0, 0, slowness, 0, 0, 0, 0, 0, 0, 0, 0, 0,
            0, 0, repeating.data());
        m_connection.reply(xcb_get_input_focus_reply, xcb_get_input_focus(m_connection));
    }

    X11::Connection m_connection;
};

// The window that a text is to go to, and another one that has the keyboard.
class AutoPasteDesktopTests : public testing::Test {
protected:
    void SetUp() override
    {
        Pasteboard::general()->write({{u"public.utf8-plain-text"_s, "Grüße"}});
        for (QLineEdit* const window : {&m_target, &m_front}) {
            window->show();
            ASSERT_TRUE(QTest::qWaitForWindowActive(window));
            ASSERT_TRUE(comesTrue([&] { return activeWindowID() == window->winId(); }));
            if (window == &m_target)
                m_window = ApplicationWindows::active();
        }
    }

    static WId activeWindowID()
    {
        const auto window = ApplicationWindows::active();
        return window ? window->id : 0;
    }

    QLineEdit m_target;
    QLineEdit m_front;
    std::optional<ApplicationWindow> m_window; // of the target
};

}

TEST_F(AutoPasteDesktopTests, pastesIntoTheWindowThatWasActiveBefore)
{
    outputOf(u"xdotool"_s, {u"keydown"_s, u"shift"_s}); // as after Shift+Return
    EXPECT_EQ(whileEventsRun([&] { return paste(m_window); }), Outcome::success);
    EXPECT_TRUE(comesTrue([&] { return m_target.text() == u"Grüße"_s; })) << m_target.text().toStdString();
    outputOf(u"xdotool"_s, {u"keyup"_s, u"shift"_s});

    m_front.activateWindow();
    ASSERT_TRUE(comesTrue([&] { return activeWindowID() == m_front.winId(); }));
    EXPECT_EQ(whileEventsRun([] { return paste(std::nullopt); }), Outcome::success);
    EXPECT_TRUE(comesTrue([&] { return m_front.text() == u"Grüße"_s; }));
}

// What the user types on until then comes before the text.
TEST_F(AutoPasteDesktopTests, pastesAsSoonAsTheWindowHasTheKeyboard)
{
    bool wasSoon = false;
    for (int attempt = 0; attempt < 20 && !wasSoon; ++attempt) { // a busy machine may be late
        m_front.activateWindow();
        ASSERT_TRUE(comesTrue([&] { return activeWindowID() == m_front.winId(); }));
        m_target.clear();
        const QDeadlineTimer soon(60);
        EXPECT_EQ(whileEventsRun([&] { return paste(m_window); }), Outcome::success);
        wasSoon = !soon.hasExpired();
        EXPECT_TRUE(comesTrue([&] { return m_target.text() == u"Grüße"_s; })) << m_target.text().toStdString();
    }
    EXPECT_TRUE(wasSoon);
}

TEST_F(AutoPasteDesktopTests, pastesWithEveryLayout)
{
    const std::pair<QString, int> cases[] = {
        {u"ru"_s, 0}, {u"us,ru"_s, 1}, {u"us,us(dvorak)"_s, 1}, {u"us,de,us(dvorak)"_s, 2}};
    for (const auto& [names, switches] : cases) {
        const Layouts layouts(names);
        for (int count = 0; count < switches; ++count)
            layouts.switchToNext();
        m_target.clear();
        // The window manager reads the new layout first, and may be late to bring the window.
        EXPECT_TRUE(comesTrue([&] { return whileEventsRun([&] { return paste(m_window); }) == Outcome::success; }));
        EXPECT_TRUE(comesTrue([&] { return m_target.text() == u"Grüße"_s; })) << names.toStdString();
    }
}

TEST_F(AutoPasteDesktopTests, pastesWithSlowAndWithStickyKeysAndLeavesThemOn)
{
    for (const quint32 aid : {XCB_XKB_BOOL_CTRL_SLOW_KEYS, XCB_XKB_BOOL_CTRL_STICKY_KEYS}) {
        const KeyboardAid keyboard(aid);
        ASSERT_TRUE(keyboard.isOn());
        m_target.clear();
        EXPECT_EQ(whileEventsRun([&] { return paste(m_window); }), Outcome::success);
        EXPECT_TRUE(comesTrue([&] { return m_target.text() == u"Grüße"_s; })) << aid;
        EXPECT_TRUE(keyboard.isOn()) << aid;
    }
}

TEST_F(AutoPasteDesktopTests, holdsKeysInNativeWindowsUntilSlowOnesCount)
{
    const TestPortal portal(TestPortal::Answer::allow);
    ASSERT_TRUE(KeyboardPortal::isAllowed({}));
    const GLib::Owned<GSettings> desktop(g_settings_new("org.gnome.desktop.a11y.keyboard"));
    g_settings_set_int(desktop.get(), "slowkeys-delay", 500);
    g_settings_set_boolean(desktop.get(), "slowkeys-enable", true);
    bool doCount = false;
    const QDeadlineTimer slowness(500);
    KeyboardPortal::press({29, 47}, [&] { return doCount = slowness.hasExpired(); });
    EXPECT_TRUE(doCount);
}

TEST_F(AutoPasteDesktopTests, leavesTheUserTheirKeyboardAndItsLayout)
{
    constexpr quint8 keyOfA = 38, keyOfV = 55; // with "us"
    const struct {
        QStringList layout;
        QList<quint8> pressed, held;
        QString next;
    } cases[] = {
        {{u"us,ru"_s, u"-option"_s, u"grp:caps_toggle"_s}, {Layouts::capsLock}, {}, u"ф"_s},
        {{u"de"_s, u"neo"_s}, {}, {}, u"u"_s}, {{u"us"_s, u"dvorak"_s}, {}, {}, u"a"_s},
        {{u"tr"_s, u"f"_s}, {}, {}, u"u"_s}, {{u"us"_s, u"-option"_s, u"ctrl:swapcaps"_s}, {}, {}, u"a"_s},
        {{u"fr"_s}, {}, {keyOfV}, u"q"_s}, // as after a word that ends so, and a quick Return
    };
    for (const auto& [layout, pressed, held, next] : cases) {
        const RealKeyboard keyboard(layout);
        keyboard.press(pressed);
        m_front.activateWindow();
        ASSERT_TRUE(comesTrue([&] { return activeWindowID() == m_front.winId(); }));
        keyboard.hold(held);
        m_target.clear();
        EXPECT_EQ(whileEventsRun([&] { return paste(m_window, FromLauncher{}); }), Outcome::success);
        keyboard.letGo(held);
        keyboard.press({keyOfA});
        EXPECT_TRUE(comesTrue([&] { return m_target.text() == u"Grüße"_s + next; }))
            << layout.join(u' ').toStdString() << ": " << m_target.text().toStdString();
    }
}

TEST_F(AutoPasteDesktopTests, givesATerminalTheTextAndNeverAnOldSelection)
{
    Terminal terminal;
    const auto pasteThere = [window = terminal.window()] { return whileEventsRun([&] { return paste(window); }); };
    EXPECT_EQ(pasteThere(), Outcome::success);
    EXPECT_TRUE(comesTrue([&] { return terminal.received == u"Grüße"_s; })) << terminal.received.toStdString();

    Pasteboard::general()->write(
        {{u"public.utf8-plain-text"_s, "hunter2"}, {ClipboardSensitiveSourcePolicy::concealedType, {}}});
    EXPECT_EQ(pasteThere(), Outcome::success);
    EXPECT_EQ(outputOf(u"xclip"_s, {u"-out"_s, u"-target"_s, u"x-kde-passwordManagerHint"_s}), "secret")
        << "where some histories look, too";

    terminal.received.clear();
    Pasteboard::general()->write({{u"public.png"_s, "a picture"}});
    EXPECT_EQ(pasteThere(), Outcome::notText);
    Pasteboard::general()->write({{u"public.utf8-plain-text"_s, "."}});
    EXPECT_EQ(pasteThere(), Outcome::success);
    EXPECT_TRUE(comesTrue([&] { return !terminal.received.isEmpty(); }));
    EXPECT_EQ(terminal.received, u"."_s) << "no key came for the picture";
}

// Some programs copy it without a text, and others add its bare name, of which a terminal would run the second line.
TEST_F(AutoPasteDesktopTests, givesATerminalThePathOfACopiedFile)
{
    const std::pair<QMap<QByteArray, QByteArray>, QString> cases[] = {
        {{{"text/uri-list", "file:///a/b%20c\r\n"}}, u"'/a/b c'"_s},
        {{{"text/uri-list", "file:///%C3%A4\r\nfile:///b\r\n"}, {"UTF8_STRING", "/ä\n/b"}}, u"/ä /b"_s},
        {{{"text/uri-list", "file:///a%0Areboot\r\n"}, {"UTF8_STRING", "/a\nreboot"}}, u"file:///a%0Areboot"_s},
    };
    Terminal terminal;
    for (const auto& [copied, pasted] : cases) {
        const ClipboardOwner fileManager(copied);
        terminal.received.clear();
        EXPECT_EQ(whileEventsRun([&] { return paste(terminal.window()); }), Outcome::success);
        EXPECT_TRUE(comesTrue([&] { return terminal.received == pasted; })) << terminal.received.toStdString();
    }
}

TEST_F(AutoPasteDesktopTests, pastesAsInATerminalWhereControlVIsAnotherCommand)
{
    Terminal editor;
    for (const QString& name : {u"Emacs"_s, u"Gvim"_s}) {
        editor.received.clear();
        const ApplicationWindow window{.id = quint32(editor.winId()), .windowClass = name};
        EXPECT_EQ(whileEventsRun([&] { return paste(window); }), Outcome::success);
        EXPECT_TRUE(comesTrue([&] { return editor.received == u"Grüße"_s; })) << editor.received.toStdString();
    }
}

TEST_F(AutoPasteDesktopTests, givesADesktopFilesAlone)
{
    m_target.setAttribute(Qt::WA_X11NetWmWindowTypeDesktop);
    m_target.hide();
    m_target.show();
    const auto pasteThere = [&] { return whileEventsRun([&] { return paste(m_window); }); };
    EXPECT_TRUE(comesTrue([&] { return pasteThere() == Outcome::onlyDesktop; }));
    Pasteboard::general()->write({{u"public.file-url"_s, "file:///tmp/plan.txt"}});
    EXPECT_TRUE(comesTrue([&] { return pasteThere() == Outcome::success; }));
    EXPECT_TRUE(comesTrue([&] { return m_target.text().contains("plan.txt"_L1); })) << m_target.text().toStdString();
}

TEST_F(AutoPasteDesktopTests, typesNothingWhenTheWindowIsGone)
{
    m_target.close();
    EXPECT_EQ(whileEventsRun([&] { return paste(m_window); }), Outcome::activationFailed);
    QTest::qWait(100);
    EXPECT_EQ(m_front.text(), QString());
}

TEST_F(AutoPasteDesktopTests, readsWhatIsSelectedInTheWindow)
{
    const auto selection = [&] { return whileEventsRun([&] { return selectedText(m_window); }); };
    using enum SelectionOutcome::Kind;
    EXPECT_EQ(selection(), (SelectionOutcome{noSelection, {}}));
    EXPECT_EQ(selectedText(ApplicationWindow{.isNative = true}), (SelectionOutcome{failed, {}}));

    m_target.setText(u"one  two"_s);
    m_target.setFocus();
    outputOf(u"xdotool"_s, {u"key"_s, u"Home"_s, u"ctrl+shift+Right"_s});
    ASSERT_TRUE(comesTrue([&] { return m_target.hasSelectedText(); }));
    EXPECT_EQ(selection(), (SelectionOutcome{selected, m_target.selectedText()}));

    X11::Connection connection;
    const auto known = connection.numbers(connection.root(), "_NET_SUPPORTED");
    setNumbers(connection.root(), "_NET_SUPPORTED", {connection.atom("_NET_ACTIVE_WINDOW")}); // as on Sway and dwm
    m_front.activateWindow();
    ASSERT_TRUE(comesTrue([&] { return activeWindowID() == m_front.winId(); }));
    EXPECT_EQ(selection(), (SelectionOutcome{selected, m_target.selectedText()}));
    EXPECT_EQ(activeWindowID(), m_front.winId()) << "where that is refused, the selection was given up";
    setNumbers(connection.root(), "_NET_SUPPORTED", known);

    // For native windows, the window manager of a Wayland desktop offers it.
    const auto inNativeWindow = [&] {
        return whileEventsRun([] { return selectedText(ApplicationWindow{.isNative = true}); });
    };
    EXPECT_EQ(inNativeWindow(), (SelectionOutcome{failed, {}})) << "selected in a program of X11";
    const PassingForWindowManager speaker(m_target.winId());
    EXPECT_EQ(inNativeWindow(), (SelectionOutcome{selected, m_target.selectedText()}));
}

// The last test, since this program stays on the bus from here on.
TEST_F(AutoPasteDesktopTests, prefersTheSelectionThatAProgramPublishes)
{
    qputenv("QT_LINUX_ACCESSIBILITY_ALWAYS_ON", "1");
    outputOf(u"dbus-send"_s,
        {u"--print-reply"_s, u"--dest=org.a11y.Bus"_s, u"/org/a11y/bus"_s, u"org.a11y.Bus.GetAddress"_s});
    const auto selection = [&] { return whileEventsRun([&] { return selectedText(m_window); }); };
    using enum SelectionOutcome::Kind;

    QGuiApplication::clipboard()->setText(u"selected long ago"_s, QClipboard::Selection);
    m_target.setText(u"viele Grüße"_s);
    m_target.setSelection(5, 6);
    SelectionOutcome found = selection();
    for (int attempt = 0; attempt < 50 && found.text != u" Grüße"_s; ++attempt) // joining takes a moment
        found = selection();
    EXPECT_EQ(found, (SelectionOutcome{selected, u" Grüße"_s}));
    m_target.deselect();
    EXPECT_EQ(selection(), (SelectionOutcome{noSelection, {}}));
}

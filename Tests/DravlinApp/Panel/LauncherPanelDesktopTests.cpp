#include "Panel/LauncherPanelController.h"

#include "Actions/CommandDispatch.h"
#include "Actions/Delivery.h"
#include "Actions/Opening.h"
#include "Documents/ProductivityStore.h"
#include "DravlinApp/Dialogs.h"
#include "DravlinApp/Launcher/LauncherTesting.h"
#include "DravlinApp/Viewer.h"
#include "Launcher/Errand.h"
#include "Look/Alert.h"
#include "Look/FileDialog.h"
#include "Look/Form.h"
#include "Look/FormerPlace.h"
#include "Look/Page.h"
#include "Look/TextWell.h"
#include "Look/Windows.h"
#include "Panel/LauncherView.h"
#include "Pasteboard/Pasteboard.h"
#include "Recording/UserCopy.h"
#include "Rows/LauncherRows.h"
#include "Support/Companion.h"
#include "Support/Programs.h"
#include "Support/RunningCompositor.h"
#include "Workspace/WorkspacePreferences.h"
#include "X11/Connection.h"

#include <QApplication>
#include <QLineEdit>
#include <QListView>
#include <QPushButton>
#include <QScreen>
#include <QStyleHints>
#include <QTest>

using namespace Qt::StringLiterals;

namespace {

// What a person at the keyboard does.
QString xdotool(const QStringList& arguments) { return QString::fromUtf8(outputOf(u"xdotool"_s, arguments)).trimmed(); }
void press(const QString& chord) { xdotool({u"key"_s, chord}); }

bool isActive(const QString& title)
{
    return comesTrue([&] { return xdotool({u"getactivewindow"_s, u"getwindowname"_s}) == title; });
}

// Qt and the window manager hear of it one after the other.
bool hasKeyboard(const QWidget& window)
{
    return comesTrue(
        [&] { return QApplication::activeWindow() == &window && ApplicationWindows::isActive(desktopWindow(window)); });
}

bool isInFront(const QWidget& window)
{
    return comesTrue([&] {
        X11::Connection connection;
        const auto fromTheBottom = connection.numbers(connection.root(), "_NET_CLIENT_LIST_STACKING");
        return !fromTheBottom.isEmpty() && fromTheBottom.last() == desktopWindow(window).id;
    });
}

bool setDisplays(const QString& change, int count)
{
    outputOf(u"xrandr"_s, change.split(u' '));
    return comesTrue([count] { return QGuiApplication::screens().size() == count; });
}

// The launcher over another program, which is this one started again.
class LauncherPanelDesktopTests : public LauncherTesting {
protected:
    LauncherPanelDesktopTests() { startEditor(m_editor); }
    ~LauncherPanelDesktopTests() override
    {
        m_editor.kill();
        m_editor.waitForFinished();
    }

    static void startEditor(QProcess& editor)
    {
        editor.setProcessChannelMode(QProcess::ForwardedErrorChannel);
        editor.start(QCoreApplication::applicationFilePath(),
            {u"--gtest_also_run_disabled_tests"_s, u"--gtest_filter=OtherProgramOfDesktopTests.*"_s});
        // The title won't do: the last test's window may still be named as active, and ours gets its number.
        EXPECT_TRUE(comesTrue([&] {
            const auto window = ApplicationWindows::active();
            return window && window->processID == editor.processId();
        }));
    }

    void open()
    {
        m_launcher.toggle();
        ASSERT_TRUE(isActive(u"Dravlin"_s));
        ASSERT_TRUE(comesTrue([this] { return !m_model.isLoading(); }));
    }
    bool isClosed()
    {
        return comesTrue([this] { return !m_launcher.window().isVisible(); });
    }
    void pressReturn() // at once, with no answer from the background in between
    {
        QKeyEvent event(QEvent::KeyPress, Qt::Key_Return, {});
        QApplication::sendEvent(m_launcher.window().windowHandle(), &event);
    }
    const QString& selected() { return m_model.selectedResultID().value(); }

    QProcess m_editor;
    LauncherPanelController m_launcher{services()};
    UnifiedLauncherModel& m_model = m_launcher.model();
};

}

// A text field whose title says what is in it.
TEST(OtherProgramOfDesktopTests, DISABLED_run)
{
    QLineEdit field;
    const auto showText = [&field](const QString& text) { field.setWindowTitle(u'[' + text + u']'); };
    QObject::connect(&field, &QLineEdit::textChanged, showText);
    showText({});
    field.show();
    QApplication::exec();
}

TEST_F(LauncherPanelDesktopTests, givesTheKeyboardBack)
{
    for (const auto& leave :
        {std::function([] { press(u"Escape"_s); }), std::function([this] { m_launcher.toggle(); })}) {
        open();
        leave();
        EXPECT_TRUE(isClosed());
        EXPECT_TRUE(isActive(u"[]"_s));
    }
}

TEST_F(LauncherPanelDesktopTests, getsTheKeyboardHoweverSoonItIsCalledAgain)
{
    for (int call = 0; call < 60; ++call) {
        m_launcher.show();
        ASSERT_TRUE(comesTrue([this] { return m_launcher.window().isActiveWindow(); })) << call;
        QTest::qWait(call % 6 * 3);
        m_launcher.hide();
    }
}

TEST_F(LauncherPanelDesktopTests, pastesOnceForADoubleClickAndLeavesTheCursorWhereItWas)
{
    copyText(u"x"_s);
    QString text = u"[Buy ]"_s;
    xdotool({u"type"_s, u"Buy "_s});
    ASSERT_TRUE(isActive(text));
    for (const int gap : {30, 200}) { // before the paste, and after it
        open();
        const auto& list = *m_launcher.window().findChild<QListView*>();
        const QPoint row = list.viewport()->mapToGlobal(list.visualRect(list.model()->index(0, 0)).center());
        const QPoint field = row - QPoint(5, 50); // a click there would bring its cursor to the beginning
        xdotool(u"search --name Buy windowsize 200 200 windowmove %1 %2"_s.arg(field.x()).arg(field.y()).split(u' '));
        xdotool(u"mousemove %1 %2 click --repeat 2 --delay %3 1"_s.arg(row.x()).arg(row.y()).arg(gap).split(u' '));
        text.insert(text.size() - 1, u'x');
        EXPECT_TRUE(isActive(text)) << gap;
        EXPECT_TRUE(isClosed());
        QTest::qWait(QGuiApplication::styleHints()->mouseDoubleClickInterval()); // else a third click would follow
    }
}

TEST_F(LauncherPanelDesktopTests, runsARowOnceHoweverLongReturnIsHeld)
{
    open();
    m_model.type(u"sys: volume up"_s);
    ASSERT_TRUE(comesTrue([this] { return !m_model.isLoading(); }));
    int runs = 0;
    QObject::connect(&m_launcher.window().view(), &LauncherView::actionRequested, [&] { ++runs; });
    xdotool({u"keydown"_s, u"Return"_s, u"sleep"_s, u"1"_s, u"keyup"_s, u"Return"_s}); // it repeats after 0.66 s
    EXPECT_EQ(runs, 1);
    xdotool({u"key"_s, u"--delay"_s, u"100"_s, u"Return"_s, u"Return"_s}); // each press counts there
    EXPECT_TRUE(comesTrue([&] { return runs == 3; }));
}

TEST_F(LauncherPanelDesktopTests, takesNoRowForADoubleClickOnAQuestion)
{
    for (int row = 0; row < 12; ++row)
        copyText(u"row %1"_s.arg(row));
    QGuiApplication::styleHints()->setMouseDoubleClickInterval(5000); // however busy the machine is
    open();
    bool isTaken = false;
    QObject::connect(&m_launcher.window().view(), &LauncherView::actionRequested, [&] { isTaken = true; });
    const auto question = Alert::open(&m_launcher.window(), {.title = u"Delete?"_s, .buttons = {{u"Cancel"_s}}});
    ASSERT_TRUE(QTest::qWaitForWindowActive(question));
    const auto* const button = question->findChild<QPushButton*>();
    const QPoint place = button->mapToGlobal(button->rect().center());
    // The row there was pressed last, as for the menu that led to the question.
    QWidget* const rows = m_launcher.window().findChild<QListView*>()->viewport();
    QTest::mouseClick(rows, Qt::MiddleButton, {}, rows->mapFromGlobal(place));
    xdotool({u"mousemove"_s, QString::number(place.x()), QString::number(place.y()), u"click"_s, u"1"_s});
    ASSERT_TRUE(comesTrue([&] { return !question; }));
    xdotool({u"click"_s, u"1"_s, u"key"_s, u"x"_s});
    EXPECT_TRUE(comesTrue([this] { return m_model.query() == u"x"_s; }));
    EXPECT_FALSE(isTaken);
    QGuiApplication::styleHints()->setMouseDoubleClickInterval(-1);
}

TEST_F(LauncherPanelDesktopTests, forgetsAWindowThatWasPutAway)
{
    open();
    ASSERT_TRUE(QTest::qWaitForWindowActive(&m_launcher.window()));
    m_launcher.hide();
    m_launcher.errand().tell(u"Something failed."_s); // between two windows none is active
    EXPECT_TRUE(m_launcher.previousWindow());
    ASSERT_TRUE(hasKeyboard(m_launcher.window())); // and not still from before, as its title would tell
    m_launcher.dismiss();
    ASSERT_TRUE(isActive(u"[]"_s));

    xdotool({u"getactivewindow"_s, u"windowminimize"_s});
    ASSERT_TRUE(comesTrue([] { return !ApplicationWindows::active() && !QGuiApplication::focusWindow(); }));
    open();
    EXPECT_FALSE(m_launcher.previousWindow());
}

// X11 has no active window then.
TEST_F(LauncherPanelDesktopTests, goesBackToANativeWindowOfAWaylandDesktop)
{
    open();
    ASSERT_FALSE(m_launcher.previousWindow()->isNative);
    press(u"Escape"_s);
    ASSERT_TRUE(isActive(u"[]"_s));
    xdotool({u"getactivewindow"_s, u"windowminimize"_s});
    qputenv("WAYLAND_DISPLAY", "wayland-0");
    const auto leaveWayland = qScopeGuard([] { qunsetenv("WAYLAND_DISPLAY"); });
    const auto isNativeInFront = [] { return ApplicationWindows::active()->isNative; };
    ASSERT_TRUE(comesTrue([&] { return isNativeInFront() && !QGuiApplication::focusWindow(); }));
    open();
    EXPECT_TRUE(m_launcher.previousWindow()->isNative);
    press(u"Escape"_s);
    EXPECT_TRUE(isClosed());
    QTest::qWait(300); // the window from before would have come back by now
    EXPECT_TRUE(isNativeInFront());
}

TEST_F(LauncherPanelDesktopTests, startsOneApplicationForTwoReturns)
{
    const Viewer viewer;
    open();
    m_model.type(u"app: viewer"_s);
    ASSERT_TRUE(comesTrue([this] { return !m_model.isLoading() && !m_model.results().isEmpty(); }));
    pressReturn();
    pressReturn(); // while it starts
    ASSERT_TRUE(isClosed());
    pressReturn(); // under way when the panel hid
    QTest::qWait(300); // a second start would have been noted by now
    EXPECT_TRUE(viewer.hasOpened({}));
}

TEST_F(LauncherPanelDesktopTests, staysWhereAnAnswerToAnEarlierCallComesLate)
{
    using Work = std::function<void()>;
    const std::function<void(const Work&)> requests[] = {
        [this](const Work& work) {
            openElsewhere(m_launcher, {u"row"_s, work, u"Not opened."_s});
        },
        [this](const Work& work) {
            pasteIntoPreviousWindow(m_launcher, {work, u"Not copied."_s, u"row"_s}, {{}, u"Only copied."_s});
        },
    };
    for (const auto& request : requests) {
        open();
        std::promise<void> answer;
        request([late = answer.get_future().share()] { late.wait(); });
        press(u"Escape"_s);
        ASSERT_TRUE(isClosed());
        ASSERT_TRUE(isActive(u"[]"_s));
        open();
        answer.set_value();
        ASSERT_TRUE(comesTrue([this] { return !m_model.isAtWork(); }));
        EXPECT_TRUE(m_launcher.window().isVisible());
        xdotool({u"type"_s, u"on"_s});
        EXPECT_TRUE(comesTrue([this] { return m_model.query() == u"on"_s; }));
        press(u"Escape"_s);
        ASSERT_TRUE(isClosed());
    }
}

TEST_F(LauncherPanelDesktopTests, pastesOnceForTwoReturns)
{
    for (const auto& [sum, pasted] : {std::pair(u"6*7"_s, u"[42]"_s), std::pair(u"1+2"_s, u"[423]"_s)}) {
        open();
        m_model.type(sum);
        ASSERT_TRUE(comesTrue([this] { return !m_model.isLoading(); }));
        pressReturn();
        pressReturn();
        ASSERT_TRUE(isClosed());
        ASSERT_TRUE(isActive(pasted));
    }
}

TEST_F(LauncherPanelDesktopTests, pastesWhatWasFoundForTheWholeText)
{
    copyText(u"the newest copy, maybe a password"_s);
    open();
    xdotool({u"key"_s, u"--delay"_s, u"1"_s, u"6"_s, u"asterisk"_s, u"7"_s,
        u"Return"_s}); // Return comes before any search is done
    EXPECT_TRUE(isActive(u"[42]"_s));
    EXPECT_TRUE(isClosed());

    open();
    press(u"Return"_s);
    EXPECT_TRUE(isActive(u"[42the newest copy, maybe a password]"_s));
    EXPECT_TRUE(isClosed());
}

TEST_F(LauncherPanelDesktopTests, forgetsAWaitingReturnWhenItCloses)
{
    open();
    QTest::keyClicks(m_launcher.window().focusWidget(), u"6*7"_s);
    QTest::keyClick(m_launcher.window().focusWidget(), Qt::Key_Return);
    QTest::keyClick(m_launcher.window().focusWidget(), Qt::Key_Escape);
    ASSERT_TRUE(comesTrue([this] { return !m_model.isLoading(); }));
    QTest::qWait(500); // a paste would be done by now
    EXPECT_TRUE(isActive(u"[]"_s));
}

TEST_F(LauncherPanelDesktopTests, needsNoPointer)
{
    for (int number = 0; number < 30; ++number)
        copyText(u"item %1"_s.arg(number), std::chrono::minutes(number));
    open();
    ASSERT_EQ(m_model.results().size(), 24);
    xdotool({u"key"_s, u"--repeat"_s, u"24"_s, u"Down"_s});
    EXPECT_TRUE(comesTrue([this] { return m_model.results().size() == 30; }));

    for (const auto& [key, status] : {std::pair(u"Menu"_s, u"Pinned"_s), std::pair(u"shift+F10"_s, u"Unpinned"_s)}) {
        press(key);
        ASSERT_TRUE(comesTrue([] { return QApplication::activePopupWidget(); })) << key.toStdString();
        xdotool({u"key"_s, u"Down"_s, u"Down"_s, u"Down"_s, u"Return"_s});
        EXPECT_TRUE(
            comesTrue([&, wanted = status] { return m_model.statusMessage() == wanted && !m_model.isLoading(); }));
    }

    xdotool({u"key"_s, u"Tab"_s, u"Tab"_s, u"space"_s, u"i"_s}); // the second scope button
    EXPECT_TRUE(comesTrue([this] { return m_model.query() == u"clip: i"_s; }));
}

TEST_F(LauncherPanelDesktopTests, staysOpenWhenTheTextCannotGetThere)
{
    open();
    m_editor.kill();
    ASSERT_TRUE(m_editor.waitForFinished());
    xdotool({u"key"_s, u"6"_s, u"asterisk"_s, u"7"_s, u"Return"_s});
    EXPECT_TRUE(comesTrue(
        [this] { return m_model.statusMessage() == u"Calculation copied, but instant insert could not complete."_s; }));
    EXPECT_TRUE(m_launcher.window().isVisible());
    EXPECT_EQ(UserCopy::text().value_or(UserCopy::Text()).text, u"42"_s) << "what Ctrl+V gives is their copy";
}

TEST_F(LauncherPanelDesktopTests, saysWhatThisDesktopLacksForPasting)
{
    copyText(u"a copy"_s);
    open();
    X11::Connection connection;
    const QByteArray sign = "_NET_SUPPORTING_WM_CHECK";
    const quint32 manager = connection.number(connection.root(), sign).value();
    const auto setSignOfManager = [&](quint32 count) {
        xcb_change_property(connection, XCB_PROP_MODE_REPLACE, connection.root(), connection.atom(sign),
            XCB_ATOM_WINDOW, 32, count, &manager);
        connection.number(connection.root(), sign);
    };
    setSignOfManager(0);

    DiscoveredFileItem file;
    file.path = u"/a"_s;
    const UnifiedLauncherResult copy = m_model.results().first();
    const std::tuple<LauncherAction, UnifiedLauncherResult, QString> cases[] = {
        {LauncherAction::primary, copy, u"The item is copied. Instant paste"_s},
        {LauncherAction::pastePlainText, copy, u"Plain text is copied. Instant paste"_s},
        {LauncherAction::pasteFile, {FileSearchMatch{file}}, u"The file is copied. Instant paste"_s},
        {LauncherAction::primary, {CalculationResult{u"2+2"_s, u"4"_s, {}}}, u"Calculation copied. Instant insert"_s},
    };
    for (const auto& [action, row, beginning] : cases) {
        m_model.setStatusMessage({});
        performAction(action, row, m_launcher);
        EXPECT_TRUE(comesTrue([this] { return m_model.statusMessage().has_value(); }));
        EXPECT_EQ(m_model.statusMessage(),
            beginning + " needs an X server with the XTEST extension and a window manager."_L1);
    }
    setSignOfManager(1);
}

TEST_F(LauncherPanelDesktopTests, copiesAndReturns)
{
    copyText(u"copied before"_s);
    open();
    press(u"ctrl+Return"_s);
    EXPECT_TRUE(isClosed());
    EXPECT_TRUE(isActive(u"[]"_s));
    press(u"ctrl+v"_s);
    EXPECT_TRUE(isActive(u"[copied before]"_s));
}

TEST_F(LauncherPanelDesktopTests, leavesKeysToDialogs)
{
    const QString older = copyText(u"older"_s, std::chrono::seconds(60));
    const QString newer = copyText(u"newer"_s);
    open();
    press(u"ctrl+1"_s);
    EXPECT_TRUE(comesTrue([this] { return m_model.query() == u"clip: "_s && m_model.results().size() == 2; }));
    EXPECT_EQ(selected(), "clipboard:"_L1 + newer);

    press(u"ctrl+Delete"_s);
    ASSERT_TRUE(comesTrue(
        [] { return QApplication::activeModalWidget() && QApplication::activeModalWidget()->isActiveWindow(); }));
    press(u"Down"_s);
    press(u"ctrl+2"_s);
    press(u"Escape"_s);
    EXPECT_TRUE(comesTrue([] { return OpenDialog::titles().isEmpty(); }));
    EXPECT_EQ(m_model.query(), u"clip: "_s);
    EXPECT_EQ(selected(), "clipboard:"_L1 + newer);
    EXPECT_TRUE(storage->item(newer));

    ASSERT_TRUE(QTest::qWaitForWindowActive(&m_launcher.window()));
    press(u"Down"_s);
    EXPECT_TRUE(comesTrue([&] { return selected() == "clipboard:"_L1 + older; }));

    press(u"ctrl+Delete"_s);
    ASSERT_TRUE(comesTrue([] { // without the keyboard, the question would get it
        const QWidget* const question = QApplication::activeModalWidget();
        const auto active = ApplicationWindows::active();
        return question && active && active->id == question->winId();
    }));
    m_launcher.toggle();
    EXPECT_TRUE(isActive(u"[]"_s));
    EXPECT_FALSE(QApplication::activeModalWidget());
    EXPECT_TRUE(storage->item(older));
}

TEST_F(LauncherPanelDesktopTests, hasNoTranslucentCornersWithoutACompositor)
{
    open();
    const QImage picture = m_launcher.window().grab().toImage();
    const QRegion seen = m_launcher.window().mask();
    EXPECT_FALSE(seen.contains(QPoint(0, 0)));
    for (const QRect& part : seen)
        EXPECT_EQ(picture.pixelColor(part.topLeft()).alpha(), 255) << part.top();
}

TEST_F(LauncherPanelDesktopTests, leavesADisplayThatIsUnplugged)
{
    ASSERT_TRUE(setDisplays(u"--setmonitor Left 640/169x800/211+0+0 screen"_s, 1));
    ASSERT_TRUE(setDisplays(u"--setmonitor Right 640/169x800/211+640+0 none"_s, 2));
    xdotool({u"mousemove"_s, u"900"_s, u"400"_s});
    open();
    const QWidget& panel = m_launcher.window();
    EXPECT_TRUE(comesTrue([&] { return panel.geometry().left() == 640; }));
    const QPointer form = new Form(&m_launcher.window(), u"New Note"_s, {});
    form->present({{u"Cancel"_s}});
    ASSERT_TRUE(hasKeyboard(*form));
    ApplicationWindows::activate(m_launcher.previousWindow().value());
    ASSERT_TRUE(isActive(u"[]"_s));
    ASSERT_TRUE(setDisplays(u"--delmonitor Right"_s, 1));
    EXPECT_TRUE(comesTrue([&] { return panel.geometry().left() == 0; }));
    m_launcher.toggle();
    EXPECT_TRUE(hasKeyboard(*form));
    EXPECT_TRUE(comesTrue([&] { return form->screen()->geometry().contains(form->frameGeometry()); }));

    form->move(900, 0); // as if its user had been in it there
    ASSERT_TRUE(comesTrue([&] { return !isInSight(*form); }));
    m_launcher.toggle();
    EXPECT_TRUE(comesTrue([&] { return isInSight(*form); }));
    EXPECT_TRUE(hasKeyboard(*form));
    outputOf(u"xrandr"_s, {u"--delmonitor"_s, u"Left"_s});
}

// Which brings a window where the user is, unless it asks for a place.
TEST_F(LauncherPanelDesktopTests, letsAWaylandDesktopChooseAmongItsDisplays)
{
    const RunningCompositor desktop;
    const QWidget& panel = m_launcher.window();
    open();
    EXPECT_TRUE(comesTrue([&] { return panel.geometry().center() == panel.screen()->availableGeometry().center(); }));
    press(u"Escape"_s);
    ASSERT_TRUE(isClosed());
    ASSERT_TRUE(setDisplays(u"--setmonitor Left 640/169x800/211+0+0 screen"_s, 1));
    ASSERT_TRUE(setDisplays(u"--setmonitor Right 640/169x800/211+640+0 none"_s, 2));
    open();
    constexpr quint32 byUser = 1, byProgram = 4;
    const quint32 hints = X11::Connection().numbers(desktopWindow(panel).id, "WM_NORMAL_HINTS").value(0);
    EXPECT_EQ(hints & (byUser | byProgram), 0);
    ASSERT_TRUE(setDisplays(u"--delmonitor Right"_s, 1));
    outputOf(u"xrandr"_s, {u"--delmonitor"_s, u"Left"_s});
}

TEST_F(LauncherPanelDesktopTests, pastesIntoAHalfFilledForm)
{
    copyText(u"copied before"_s);
    open();
    const QPointer form = new Form(&m_launcher.window(), u"New Note"_s, {});
    const QLineEdit* const title = form->addField(u"Title"_s);
    form->present({{u"Cancel"_s}});
    ASSERT_TRUE(hasKeyboard(*form));
    press(u"x"_s);
    const std::function<void()> waysToTheLauncher[] = {
        [this] { ApplicationWindows::activate(desktopWindow(m_launcher.window())); }, // as a click does
        [this] { m_launcher.toggle(); },
    };
    for (const auto& call : waysToTheLauncher) {
        call();
        ASSERT_TRUE(hasKeyboard(m_launcher.window()));
        press(u"Escape"_s);
        ASSERT_TRUE(hasKeyboard(*form));
    }
    open();
    press(u"Return"_s);
    EXPECT_TRUE(comesTrue([&] { return title->text() == u"xcopied before"_s; })) << title->text().toStdString();
    ASSERT_TRUE(hasKeyboard(*form));
    press(u"Escape"_s);
    EXPECT_TRUE(isActive(u"[]"_s));
}

TEST_F(LauncherPanelDesktopTests, bringsAHalfFilledFormToTheFront)
{
    open();
    const QPointer form = new Form(&m_launcher.window(), u"New Note"_s, {});
    const QLineEdit* const title = form->addField(u"Title"_s, u"half"_s);
    form->present({{u"Cancel"_s}});
    ASSERT_TRUE(hasKeyboard(*form));

    ApplicationWindows::activate(m_launcher.previousWindow().value());
    ASSERT_TRUE(isActive(u"[]"_s));
    m_launcher.toggle();
    ASSERT_TRUE(hasKeyboard(*form));

    Page tool({.title = u"Tool"_s, .size = {300, 200}});
    m_launcher.prepareForDedicatedToolWindow();
    tool.present();
    ASSERT_TRUE(hasKeyboard(tool));
    EXPECT_TRUE(isInFront(tool));
    m_launcher.toggle();
    EXPECT_TRUE(isInFront(*form));
    EXPECT_TRUE(hasKeyboard(*form));

    tool.present();
    ASSERT_TRUE(hasKeyboard(tool));
    tool.close();
    m_launcher.show(); // as when Dravlin is started again
    EXPECT_TRUE(isInFront(*form));
    EXPECT_TRUE(hasKeyboard(*form));

    m_launcher.hide();
    ASSERT_TRUE(form->isVisible());
    EXPECT_EQ(title->text(), u"half"_s);
}

TEST_F(LauncherPanelDesktopTests, leavesAQuestionOpenThatIsNotAboutARow)
{
    open();
    const auto question = Alert::open(&m_launcher.window(), {.title = u"Allow?"_s, .bond = Alert::Bond::loose});
    ASSERT_TRUE(hasKeyboard(*question));
    m_launcher.toggle();
    EXPECT_TRUE(isClosed());
    EXPECT_TRUE(hasKeyboard(*question));

    m_launcher.toggle();
    ASSERT_TRUE(hasKeyboard(m_launcher.window()));
    EXPECT_TRUE(isInFront(*question));
    press(u"Escape"_s);
    EXPECT_TRUE(isClosed());
    EXPECT_TRUE(hasKeyboard(*question));

    m_launcher.toggle();
    ASSERT_TRUE(hasKeyboard(m_launcher.window()));
    xdotool({u"key"_s, u"6"_s, u"asterisk"_s, u"7"_s, u"Return"_s});
    EXPECT_TRUE(isActive(u"[42]"_s));
    EXPECT_TRUE(question);
}

TEST_F(LauncherPanelDesktopTests, keepsSuchAQuestionInReachWhateverElseIsOpen)
{
    const auto click = [](const QWidget& window) {
        ApplicationWindows::activate(desktopWindow(window));
        return hasKeyboard(window);
    };
    open();
    const auto question = Alert::open(&m_launcher.window(), {.title = u"Allow?"_s, .bond = Alert::Bond::loose});
    ASSERT_TRUE(hasKeyboard(*question));
    ASSERT_TRUE(click(m_launcher.window()));
    EXPECT_TRUE(isInFront(*question));

    auto* const form = new Form(&m_launcher.window(), u"New Note"_s, {});
    const QLineEdit* const title = form->addField(u"Title"_s);
    form->present({{u"Cancel"_s}});
    ASSERT_TRUE(hasKeyboard(*form));
    ASSERT_TRUE(click(*question));
    press(u"Escape"_s);
    EXPECT_TRUE(comesTrue([&] { return !question; }));
    ASSERT_TRUE(hasKeyboard(*form));
    press(u"x"_s);
    EXPECT_TRUE(comesTrue([&] { return title->text() == u"x"_s; }));
}

TEST_F(LauncherPanelDesktopTests, leavesAQuestionWithWhatItIsAbout)
{
    const std::function<QDialog*()> questions[] = {
        [this] { return Alert::open(&m_launcher.window(), {.title = u"Delete?"_s}).get(); },
        [this] {
            FileDialog::chooseExisting(&m_launcher.window(), u"Import"_s, u"Import"_s, [](const QString&) {});
            return m_launcher.window().findChild<QFileDialog*>();
        },
    };
    for (const auto& ask : questions) {
        open();
        m_model.type(u"seeds"_s);
        std::promise<void> start;
        openElsewhere(m_launcher, {u"row"_s, [slow = start.get_future().share()] { slow.wait(); }, u"Not opened."_s});
        const QPointer question = ask();
        ASSERT_TRUE(hasKeyboard(*question));
        start.set_value();
        ASSERT_TRUE(comesTrue([this] { return !m_model.isAtWork(); }));
        m_launcher.show(); // as when Dravlin is started again
        EXPECT_TRUE(question && question->isVisible());
        EXPECT_EQ(m_model.query(), u"seeds"_s);
        m_launcher.toggle();
        EXPECT_TRUE(isClosed());
        EXPECT_FALSE(question && question->isVisible());
    }
}

TEST_F(LauncherPanelDesktopTests, goesBackToAQuestionThatWouldCloseWithIt)
{
    const auto question = Alert::open(&m_launcher.window(), {.title = u"Workflows"_s});
    ASSERT_TRUE(hasKeyboard(*question));
    m_launcher.toggle();
    ASSERT_TRUE(hasKeyboard(m_launcher.window()));
    m_launcher.toggle();
    ASSERT_TRUE(question);
    EXPECT_TRUE(hasKeyboard(*question));
}

TEST_F(LauncherPanelDesktopTests, leavesKeysToAnInputMethodAtWork)
{
    open();
    QLineEdit& field = m_launcher.window().view().searchField();
    QInputMethodEvent composing(u"に"_s, {});
    QApplication::sendEvent(&field, &composing);
    press(u"ctrl+1"_s);
    QTest::qWait(100);
    EXPECT_EQ(m_model.query(), u"に"_s);
    QInputMethodEvent done(QString(), {});
    done.setCommitString(u"日"_s);
    QApplication::sendEvent(&field, &done);
    press(u"ctrl+1"_s);
    EXPECT_TRUE(comesTrue([this] { return m_model.query() == u"clip: "_s; }));
    QKeyEvent handedBack(QEvent::KeyPress, Qt::Key_2, Qt::ControlModifier); // to the field, as by a Korean one
    QApplication::sendEvent(&field, &handedBack);
    EXPECT_EQ(m_model.query(), u"app: "_s);

    QApplication::sendEvent(&field, &composing);
    m_launcher.hide();
    open();
    press(u"ctrl+1"_s);
    EXPECT_TRUE(comesTrue([this] { return m_model.query() == u"clip: "_s; }));
}

// Then ibus takes it away, and Qt still believes that the launcher has the keyboard.
TEST_F(LauncherPanelDesktopTests, keepsWhatIsComposedWhenTheUserGoesElsewhere)
{
    open();
    TextField& field = m_launcher.window().view().searchField();
    QInputMethodEvent composing(u"녕"_s, {});
    QInputMethodEvent taken;
    QApplication::sendEvent(&field, &composing);
    QApplication::sendEvent(&field, &taken); // by Backspace
    EXPECT_EQ(field.text(), QString());
    QApplication::sendEvent(&field, &composing);
    xdotool({u"windowfocus"_s, u"--sync"_s, QString::number(m_launcher.previousWindow()->id)});
    QApplication::sendEvent(&field, &taken);
    EXPECT_EQ(field.text(), u"녕"_s);
}

TEST_F(LauncherPanelDesktopTests, followsThePreferencesWhileItIsOpen)
{
    copyText(u"a copy"_s);
    m_model.setWorkspacePreferences({.theme = DravlinThemePreference::light});
    open();
    LauncherPanel& panel = m_launcher.window();
    const QListView& list = *panel.findChild<QListView*>();
    const auto rowHeight = [&] { return list.visualRect(list.model()->index(0, 0)).height(); };
    const int comfortable = rowHeight();

    WorkspacePreferences preferences = m_model.workspacePreferences();
    const auto isRedrawnAfter = [&](auto& preference, auto value) {
        const auto rows = [&] { return panel.screen()->grabWindow(panel.winId(), 0, 95, -1, 100).toImage(); };
        QCoreApplication::processEvents(); // paints what is due
        const QImage before = rows();
        preference = value;
        m_model.setWorkspacePreferences(preferences);
        return comesTrue([&] { return rows() != before; });
    };
    EXPECT_TRUE(isRedrawnAfter(preferences.theme, DravlinThemePreference::dark));
    EXPECT_TRUE(isRedrawnAfter(preferences.accent, DravlinAccentPreference::orange));
    EXPECT_TRUE(isRedrawnAfter(preferences.showResultTypeBadges, false));
    EXPECT_TRUE(isRedrawnAfter(preferences.resultDensity, LauncherResultDensity::compact));
    EXPECT_LT(rowHeight(), comfortable);

    m_model.setWorkspacePreferences({.launcherOpacity = 0.8});
    EXPECT_NEAR(panel.windowOpacity(), 0.8, 0.01);
}

TEST_F(LauncherPanelDesktopTests, makesWayForToolWindowsAndKeepsThem)
{
    m_launcher.prepareForDedicatedToolWindow(); // as for a hot key
    ASSERT_TRUE(m_launcher.previousWindow());
    EXPECT_EQ(m_launcher.previousWindow()->processID, m_editor.processId());

    open();
    for (const bool hides : {false, true}) {
        m_model.setWorkspacePreferences({.hideLauncherWhenOpeningToolWindows = hides});
        m_launcher.prepareForDedicatedToolWindow();
        EXPECT_NE(m_launcher.window().isVisible(), hides);
    }

    m_launcher.kept<QLineEdit>("chat"_L1, u"first"_s).insert(u" words"_s);
    EXPECT_EQ(m_launcher.kept<QLineEdit>("chat"_L1, u"second"_s).text(), u"first words"_s);
    EXPECT_EQ(m_launcher.kept<QLineEdit>("planner"_L1, u"second"_s).text(), u"second"_s);
}

// KWin would open it on the workspace of another window of its group, and take the user there.
TEST_F(LauncherPanelDesktopTests, sharesAGroupWithNoOtherWindow)
{
    const auto groupOf = [](const QWidget& window) {
        return X11::Connection().numbers(desktopWindow(window).id, "WM_HINTS").last();
    };
    Page tool({.title = u"Tool"_s, .size = {300, 200}});
    tool.present();
    ASSERT_TRUE(hasKeyboard(tool));
    for (int call = 0; call < 3; ++call) {
        open();
        EXPECT_EQ(groupOf(m_launcher.window()), desktopWindow(m_launcher.window()).id);
        makeWay(); // as for a form
        m_launcher.prepareForDedicatedToolWindow();
    }
    const auto alert = Alert::open(&m_launcher.window(), {.title = u"Allow?"_s});
    ASSERT_TRUE(hasKeyboard(*alert));
    EXPECT_EQ(groupOf(*alert), desktopWindow(*alert).id);
}

TEST_F(LauncherPanelDesktopTests, goesBackToAToolWindowAndPastesThere)
{
    Page tool({.title = u"Tool"_s, .size = {300, 200}, .minimumSize = QSize(200, 100)});
    QLineEdit* const field = tool.add(new QLineEdit);
    m_launcher.prepareForDedicatedToolWindow();
    tool.present(field);
    ASSERT_TRUE(hasKeyboard(tool));
    open();
    m_launcher.show(); // as when Dravlin is started again
    xdotool({u"key"_s, u"6"_s, u"asterisk"_s, u"7"_s, u"Return"_s});
    EXPECT_TRUE(comesTrue([&] { return field->text() == u"42"_s; }));
    EXPECT_TRUE(isClosed());

    open();
    press(u"Escape"_s);
    EXPECT_TRUE(isClosed());
    EXPECT_TRUE(isActive(u"Tool"_s));

    field->setReadOnly(true);
    open();
    xdotool({u"key"_s, u"6"_s, u"asterisk"_s, u"8"_s, u"Return"_s});
    EXPECT_TRUE(isActive(u"[48]"_s));
    field->setReadOnly(false);
    tool.activateWindow();
    ASSERT_TRUE(hasKeyboard(tool));

    open();
    const auto copyPicture = [] { Pasteboard::general()->write({{u"public.png"_s, "a picture"}}); };
    pasteIntoPreviousWindow(m_launcher, {copyPicture, u"Not copied."_s, u"row"_s}, {});
    EXPECT_TRUE(
        comesTrue([this] { return m_model.statusMessage() == u"Copied. Nothing but text can be pasted there."_s; }));
    const QRect place = tool.frameGeometry();
    performCommand(m_launcher, CommandID{u"window.left-half"_s});
    EXPECT_TRUE(comesTrue(
        [&] { return m_launcher.model().statusMessage() == u"No target application window is available."_s; }));
    EXPECT_EQ(tool.frameGeometry(), place);
    press(u"Escape"_s);
    EXPECT_TRUE(isClosed());
    EXPECT_TRUE(hasKeyboard(tool));

    writeFile(QDir::homePath() + "/.local/share/applications/emoji.desktop"_L1,
        "[Desktop Entry]\nType=Application\nName=Faces\nKeywords=emoji;\nExec=true\n");
    open();
    press(u"ctrl+e"_s);
    EXPECT_TRUE(isClosed());
    EXPECT_TRUE(isActive(u"Tool"_s));

    open();
    tool.close();
    press(u"Escape"_s);
    EXPECT_TRUE(isActive(u"[48]"_s));
}

TEST_F(LauncherPanelDesktopTests, goesBackToTheProgramThatTheUserCameFromLast)
{
    const ApplicationWindow last = ApplicationWindows::active().value();
    QProcess another;
    const auto end = qScopeGuard([&] {
        another.kill();
        another.waitForFinished();
    });
    startEditor(another);
    const ApplicationWindow first = ApplicationWindows::active().value();
    const auto visitBothFrom = [&](const QWidget& window) {
        ASSERT_TRUE(hasKeyboard(window));
        for (const ApplicationWindow& program : {first, last}) {
            ApplicationWindows::activate(program);
            ASSERT_TRUE(comesTrue([&] {
                const auto known = m_launcher.previousWindow();
                return known && known->id == program.id;
            }));
        }
        ApplicationWindows::activate(desktopWindow(window)); // as a click does
        ASSERT_TRUE(hasKeyboard(window));
    };
    const auto isAtLast = [&] { return comesTrue([&] { return ApplicationWindows::isActive(last); }); };
    Page settings({.title = u"Settings"_s, .size = {300, 200}});
    Page updates({.title = u"Updates"_s, .size = {300, 200}});
    settings.present();
    ASSERT_TRUE(hasKeyboard(settings));
    updates.present();
    visitBothFrom(updates);
    press(u"Escape"_s);
    EXPECT_TRUE(isAtLast());
    QTest::qWait(300); // the settings would have come by now
    EXPECT_TRUE(isAtLast());

    settings.present();
    ASSERT_TRUE(hasKeyboard(settings));
    open();
    visitBothFrom(m_launcher.window());
    xdotool({u"key"_s, u"6"_s, u"asterisk"_s, u"7"_s, u"Return"_s});
    EXPECT_TRUE(isActive(u"[42]"_s));
    EXPECT_TRUE(isAtLast());
}

TEST_F(LauncherPanelDesktopTests, goesOnAfterAMessageThatCameUpByItself)
{
    const ApplicationWindow editor = ApplicationWindows::active().value();
    open();
    bool hasLeft = false;
    QObject visit;
    whenUserLeaves(visit, [&] { hasLeft = true; });
    QProcess message;
    const auto close = [&] {
        message.kill();
        message.waitForFinished();
    };
    const auto end = qScopeGuard(close);
    startEditor(message);
    ASSERT_TRUE(comesTrue([&] { return hasLeft; }));
    close();
    ASSERT_TRUE(hasKeyboard(m_launcher.window()));

    hasLeft = false;
    startEditor(message);
    ASSERT_TRUE(comesTrue([&] { return hasLeft; }));
    ApplicationWindows::activate(desktopWindow(m_launcher.window())); // as a click does
    ASSERT_TRUE(hasKeyboard(m_launcher.window()));
    xdotool({u"key"_s, u"6"_s, u"asterisk"_s, u"7"_s, u"Return"_s});
    EXPECT_TRUE(isActive(u"[42]"_s));
    EXPECT_TRUE(ApplicationWindows::isActive(editor));
}

TEST_F(LauncherPanelDesktopTests, leavesAProgramMinimizedWhenAToolWindowCloses)
{
    const ApplicationWindow editor = ApplicationWindows::active().value();
    Page updates({.title = u"Updates"_s, .size = {300, 200}});
    Page chat({.title = u"Chat"_s, .size = {300, 200}});
    updates.present();
    ASSERT_TRUE(hasKeyboard(updates));
    ApplicationWindows::activate(editor);
    ASSERT_TRUE(isActive(u"[]"_s));
    chat.present();
    ASSERT_TRUE(hasKeyboard(chat));
    ApplicationWindows::minimize(editor);
    ASSERT_TRUE(comesTrue([&] { return !ApplicationWindows::isOnScreen(editor); }));
    press(u"Escape"_s);
    EXPECT_TRUE(hasKeyboard(updates));
    EXPECT_FALSE(ApplicationWindows::isOnScreen(editor));
}

TEST_F(LauncherPanelDesktopTests, leavesAProgramMinimizedThatWasPutAwayBehindIt)
{
    const ApplicationWindow editor = ApplicationWindows::active().value();
    open();
    ApplicationWindows::minimize(editor);
    ASSERT_TRUE(comesTrue([&] { return !ApplicationWindows::isOnScreen(editor); }));
    press(u"Escape"_s);
    EXPECT_TRUE(isClosed());
    QTest::qWait(300); // it would have come back by now
    EXPECT_FALSE(ApplicationWindows::isOnScreen(editor));
}

// Qt hears late of a click into another program, and the launcher's key may come sooner.
TEST_F(LauncherPanelDesktopTests, pastesWhereTheUserHasJustClicked)
{
    const ApplicationWindow editor = ApplicationWindows::active().value();
    Page tool({.title = u"Tool"_s, .size = {300, 200}});
    tool.present();
    ASSERT_TRUE(hasKeyboard(tool));
    ApplicationWindows::activate(editor);
    for (const QDeadlineTimer patience(3'000); !ApplicationWindows::isActive(editor);) // Qt gets no event meanwhile
        ASSERT_FALSE(patience.hasExpired());
    open();
    EXPECT_EQ(m_launcher.pasteTarget()->id, editor.id);
    press(u"Escape"_s);
    EXPECT_TRUE(isActive(u"[]"_s));
}

TEST_F(LauncherPanelDesktopTests, pastesIntoTheWindowThatIsAboutToGetTheKeyboard)
{
    Page chat({.title = u"Chat"_s, .size = {300, 200}});
    Page updates({.title = u"Updates"_s, .size = {300, 200}});
    for (Page* const page : {&chat, &updates}) {
        page->present();
        ASSERT_TRUE(hasKeyboard(*page));
    }
    updates.close();
    open();
    EXPECT_EQ(m_launcher.pasteTarget()->id, desktopWindow(chat).id);
    press(u"Escape"_s);
    EXPECT_TRUE(hasKeyboard(chat));
}

TEST_F(LauncherPanelDesktopTests, goesBackToWhereAHalfFilledFormWasCalledFrom)
{
    const ApplicationWindow editor = ApplicationWindows::active().value();
    Page tool({.title = u"Tool"_s, .size = {300, 200}});
    const auto callFormFrom = [&](const ApplicationWindow& place) {
        tool.present();
        ASSERT_TRUE(hasKeyboard(tool));
        open();
        auto* const form = new Form(&m_launcher.window(), u"New Note"_s, {});
        form->addField(u"Title"_s);
        form->present({{u"Cancel"_s}});
        ASSERT_TRUE(hasKeyboard(*form));
        ApplicationWindows::activate(place);
        ASSERT_TRUE(comesTrue([&] { return ApplicationWindows::isActive(place); }));
        m_launcher.toggle();
        ASSERT_TRUE(hasKeyboard(*form));
        press(u"Escape"_s);
        ASSERT_TRUE(isClosed());
    };
    callFormFrom(editor);
    EXPECT_TRUE(isActive(u"[]"_s));
    callFormFrom(desktopWindow(tool));
    EXPECT_TRUE(hasKeyboard(tool));
}

TEST_F(LauncherPanelDesktopTests, closesWhenTheUserGoesFromItsFormToAnotherProgram)
{
    const ApplicationWindow editor = ApplicationWindows::active().value();
    open();
    auto* const form = new Form(&m_launcher.window(), u"New Note"_s, {});
    form->addField(u"Title"_s);
    form->present({{u"Cancel"_s}});
    ASSERT_TRUE(hasKeyboard(*form));
    ApplicationWindows::activate(editor);
    EXPECT_TRUE(isClosed());

    ApplicationWindows::activate(desktopWindow(*form)); // as a click does
    ASSERT_TRUE(hasKeyboard(*form));
    open();
    bool hasLeft = false;
    QObject visit;
    whenUserLeaves(visit, [&] { hasLeft = true; });
    ApplicationWindows::activate(editor);
    ASSERT_TRUE(comesTrue([&] { return hasLeft; }));
    EXPECT_TRUE(m_launcher.window().isVisible()) << "they may come back by a click, and paste into the program";
}

TEST_F(LauncherPanelDesktopTests, staysBehindItsFormWhenAMessageComesUpByItself)
{
    open();
    auto* const form = new Form(&m_launcher.window(), u"New Note"_s, {});
    form->addField(u"Title"_s);
    form->present({{u"Cancel"_s}});
    ASSERT_TRUE(hasKeyboard(*form));
    bool hasLeft = false;
    QObject visit;
    whenUserLeaves(visit, [&] { hasLeft = true; });
    QProcess message;
    const auto end = qScopeGuard([&] {
        message.kill();
        message.waitForFinished();
    });
    startEditor(message);
    ASSERT_TRUE(comesTrue([&] { return hasLeft; }));
    EXPECT_TRUE(m_launcher.window().isVisible());
}

// No window is active at that moment.
TEST_F(LauncherPanelDesktopTests, knowsWhereTheUserWasWhenItIsCalledRightAsAFormCloses)
{
    const ApplicationWindow editor = ApplicationWindows::active().value();
    open();
    press(u"Escape"_s);
    ASSERT_TRUE(isActive(u"[]"_s));
    ApplicationWindows::minimize(editor);
    ASSERT_TRUE(comesTrue([] { return !ApplicationWindows::active() && !QGuiApplication::focusWindow(); }));
    open();
    ASSERT_FALSE(m_launcher.previousWindow());
    auto* const form = new Form(&m_launcher.window(), u"New Note"_s, {});
    form->present({{u"Cancel"_s}});
    ASSERT_TRUE(hasKeyboard(*form));
    m_launcher.hide();

    ApplicationWindows::activate(editor);
    ASSERT_TRUE(isActive(u"[]"_s));
    ASSERT_TRUE(comesTrue([this] { return m_launcher.previousWindow(); }));
    ApplicationWindows::activate(desktopWindow(*form)); // as a click does
    ASSERT_TRUE(hasKeyboard(*form));
    form->reject();
    m_launcher.toggle();
    ASSERT_TRUE(m_launcher.previousWindow());
    EXPECT_EQ(m_launcher.previousWindow()->id, editor.id);
}

TEST_F(LauncherPanelDesktopTests, fillsASnippetWithWhatIsSelectedInAToolWindow)
{
    Page tool({.title = u"Tool"_s, .size = {300, 200}});
    auto* const text = tool.add(new TextWell(u"Text"_s, TextWell::Kind::draft, u"old\nmill"_s));
    tool.present(text);
    ASSERT_TRUE(hasKeyboard(tool));
    text->selectAll();
    open();
    SnippetMatch quote;
    quote.snippet.name = u"Quote"_s;
    quote.snippet.content = u"“{{selection}}”"_s;
    quote.snippet.allowedBundleIdentifiers = {QGuiApplication::desktopFileName()};
    performAction(LauncherAction::primary, {quote}, m_launcher);
    EXPECT_TRUE(comesTrue([&] { return text->text() == u"“old\nmill”"_s; })) << text->text().toStdString();
}

TEST_F(LauncherPanelDesktopTests, fillsASnippetForTheProgramBehindAToolWindowThatIsForReading)
{
    Snippet quote;
    quote.id = quote.name = u"Quote"_s;
    quote.content = u"“{{selection}}”"_s;
    quote.allowedBundleIdentifiers = {ApplicationWindows::active().value().applicationIdentifier};
    LauncherServices all = services();
    all.productivityStore =
        std::make_shared<ProductivityStore>(ProductivityStorePaths(folder.filePath(u"productivity"_s)));
    all.productivityStore->upsertSnippet(quote);
    m_model.setServices(all);
    xdotool({u"type"_s, u"mill"_s});
    press(u"ctrl+a"_s);
    ASSERT_TRUE(isActive(u"[mill]"_s));
    m_launcher.prepareForDedicatedToolWindow();
    Page updates({.title = u"Updates"_s, .size = {300, 200}});
    updates.present();
    ASSERT_TRUE(hasKeyboard(updates));
    open();
    xdotool({u"type"_s, u"snip: quote"_s});
    press(u"Return"_s);
    EXPECT_TRUE(isActive(u"[“mill”]"_s));
}

TEST_F(LauncherPanelDesktopTests, staysBehindAToolWindowWhenItIsNotToHide)
{
    m_model.setWorkspacePreferences({.hideLauncherWhenOpeningToolWindows = false});
    open();
    Page tool({.title = u"Tool"_s, .size = {300, 200}});
    const auto goToTool = [&] {
        m_launcher.prepareForDedicatedToolWindow();
        tool.present();
        return hasKeyboard(tool);
    };
    ASSERT_TRUE(goToTool());
    EXPECT_TRUE(isInFront(tool));
    EXPECT_TRUE(m_launcher.window().isVisible());
    tool.close();
    EXPECT_TRUE(isActive(u"Dravlin"_s));

    ASSERT_TRUE(goToTool());
    m_launcher.errand().comeBack();
    EXPECT_TRUE(isInFront(m_launcher.window()));
    EXPECT_TRUE(hasKeyboard(m_launcher.window()));

    ASSERT_TRUE(goToTool());
    m_launcher.toggle(); // it may be covered altogether
    EXPECT_TRUE(isInFront(m_launcher.window()));
    EXPECT_TRUE(hasKeyboard(m_launcher.window()));
    m_launcher.toggle();
    EXPECT_TRUE(isClosed());
    EXPECT_TRUE(isActive(u"Tool"_s));
    m_launcher.show();
    EXPECT_TRUE(comesTrue([this] { return m_launcher.window().isActiveWindow(); }));
}

TEST_F(LauncherPanelDesktopTests, tellsWhereTheUserIsWhatItCannotShow)
{
    const Companion desktop(u"/usr/bin/python3"_s, {u"-m"_s, u"dbusmock"_s, u"--template"_s, u"notification_daemon"_s});
    const auto shown = [] {
        return outputOf(u"gdbus"_s,
            u"call --session --dest org.freedesktop.Notifications --object-path /org/freedesktop/Notifications "
            "--method org.freedesktop.DBus.Mock.GetMethodCalls Notify"_s.split(u' '));
    };
    ASSERT_TRUE(comesTrue([&] { return !shown().isEmpty(); }));
    const Errand errand = m_launcher.errand();
    QCoreApplication::processEvents(); // an answer at once would open the launcher
    errand.tell(u"Couldn’t open <Shoes> & more"_s);
    EXPECT_TRUE(comesTrue([&] { return shown().contains("&lt;Shoes&gt; &amp; more"); }));
    m_launcher.show();
    EXPECT_EQ(m_launcher.model().statusMessage(), std::nullopt); // once is enough
}

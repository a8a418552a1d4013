#include "DravlinApp/Panel/LauncherOverEditor.h"

#include "Actions/Opening.h"
#include "DravlinApp/Dialogs.h"
#include "Launcher/Errand.h"
#include "Look/Alert.h"
#include "Look/FileDialog.h"
#include "Look/Form.h"
#include "Look/Page.h"
#include "Look/Windows.h"
#include "Panel/LauncherView.h"
#include "Support/Companion.h"
#include "Support/Layouts.h"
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
using LauncherPanelDesktopTests = LauncherOverEditor;

namespace {

// Waits until Qt knows them. Else the next test would hear of the change.
bool setDisplays(const QString& change, const QSet<QString>& names)
{
    outputOf(u"xrandr"_s, change.split(u' '));
    return comesTrue([&] {
        QSet<QString> known;
        for (const QScreen* const screen : QGuiApplication::screens())
            known.insert(screen->name());
        return known == names;
    });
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

TEST_F(LauncherPanelDesktopTests, takesTheKeyboardBackFromAProgramThatOpensLate)
{
    open();
    QProcess late;
    const auto end = qScopeGuard([&] {
        late.kill();
        late.waitForFinished();
    });
    startEditor(late);
    m_launcher.toggle();
    ASSERT_TRUE(hasKeyboard(m_launcher.window()));
    m_launcher.toggle();
    EXPECT_TRUE(isClosed());
}

TEST_F(LauncherPanelDesktopTests, takesTheKeyboardBackFromAProgramThatTakesItAgainAsItOpens)
{
    const ApplicationWindow editor = ApplicationWindows::active().value();
    open();
    ApplicationWindows::activate(editor);
    ASSERT_TRUE(isActive(u"[]"_s));
    m_launcher.toggle();
    EXPECT_TRUE(hasKeyboard(m_launcher.window()));
}

TEST_F(LauncherPanelDesktopTests, takesTheKeyboardBackBeforeItClosesOnAWaylandDesktop)
{
    const RunningCompositor desktop;
    const ApplicationWindow editor = ApplicationWindows::active().value();
    const auto takeItBack = [&] {
        open();
        ApplicationWindows::activate(editor); // as one does that opens late
        ASSERT_TRUE(isActive(u"[]"_s));
        m_launcher.toggle();
        ASSERT_TRUE(hasKeyboard(m_launcher.window()));
        m_launcher.toggle();
        EXPECT_TRUE(isClosed());
        EXPECT_TRUE(isActive(u"[]"_s));
    };
    takeItBack();
    open();
    Form& form = openHalfFilledForm();
    takeItBack(); // over the form
    ApplicationWindows::activate(desktopWindow(form));
    ASSERT_TRUE(hasKeyboard(form));
    Alert::open(&form, {.title = u"Cannot Save"_s});
    ASSERT_TRUE(isActive(u"Cannot Save"_s));
    takeItBack();
}

TEST_F(LauncherPanelDesktopTests, leadsToNoWindowOnAnotherWorkspace)
{
    Page tool({.title = u"Tool"_s, .size = {300, 200}});
    tool.present();
    ASSERT_TRUE(hasKeyboard(tool));
    open();
    ASSERT_TRUE(hasKeyboard(m_launcher.window()));
    xdotool({u"set_desktop"_s, u"1"_s});
    ASSERT_TRUE(comesTrue([] { return ApplicationWindows::workspace() == 1u; }));
    ASSERT_TRUE(hasKeyboard(m_launcher.window()));
    EXPECT_NE(m_launcher.pasteTarget()->id, desktopWindow(tool).id);
    press(u"Escape"_s);
    EXPECT_TRUE(isClosed());
    QTest::qWait(300); // it would have come by now
    EXPECT_TRUE(ApplicationWindows::isOnAnotherWorkspace(desktopWindow(tool)));
    xdotool({u"set_desktop"_s, u"0"_s});
    EXPECT_TRUE(isActive(u"Tool"_s));
}

// Many programs drop their selection once another one has it, and would get a text beside it in place of over it.
TEST_F(LauncherPanelDesktopTests, leavesTheProgramBelowItsSelection)
{
    outputOf(u"xclip"_s, {}, "to paste over");
    open();
    xdotool({u"type"_s, u"two words"_s});
    const TextField& field = m_launcher.window().view().searchField();
    const auto selects = [&](const QString& text) {
        return comesTrue([&] { return field.selectedText() == text; })
            && outputOf(u"xclip"_s, {u"-out"_s}) == "to paste over";
    };
    for (const auto& [key, text] : {std::pair(u"ctrl+a"_s, u"two words"_s), {u"Right"_s, {}}, {u"shift+Left"_s, u"s"_s},
             {u"ctrl+shift+Left"_s, u"words"_s}, {u"shift+Right"_s, u"ords"_s}, {u"shift+Home"_s, u"two words"_s},
             {u"Home"_s, {}}, {u"ctrl+shift+Right"_s, u"two "_s}, {u"shift+End"_s, u"two words"_s}}) {
        press(key);
        EXPECT_TRUE(selects(text)) << key.toStdString();
    }
    const QPoint firstWord = field.mapToGlobal(QPoint(20, field.height() / 2));
    xdotool({u"mousemove"_s, QString::number(firstWord.x()), QString::number(firstWord.y()), u"click"_s, u"--repeat"_s,
        u"2"_s, u"1"_s});
    EXPECT_TRUE(selects(u"two"_s));
    for (const auto& [key, text] : {std::pair(u"ctrl+z"_s, QString()), {u"ctrl+shift+z"_s, u"two words"_s}}) {
        press(key);
        EXPECT_TRUE(comesTrue([&] { return m_model.query() == text; })) << key.toStdString();
        EXPECT_TRUE(selects({})) << key.toStdString();
    }
}

TEST_F(LauncherPanelDesktopTests, keepsTheKeyboardOnAnEmptyWorkspaceAlone)
{
    const auto goTo = [](const QString& workspace) {
        xdotool({u"set_desktop"_s, workspace});
        EXPECT_TRUE(comesTrue([&] { return xdotool({u"get_desktop"_s}) == workspace; }));
    };
    goTo(u"1"_s);
    {
        Page tool({.title = u"Tool"_s, .size = {300, 200}});
        tool.present();
        ASSERT_TRUE(hasKeyboard(tool));
    }
    goTo(u"0"_s);
    ASSERT_TRUE(isActive(u"[]"_s));
    open();
    ASSERT_TRUE(hasKeyboard(m_launcher.window()));
    goTo(u"1"_s);
    EXPECT_TRUE(hasKeyboard(m_launcher.window()));
    press(u"x"_s);
    EXPECT_TRUE(comesTrue([this] { return m_model.query() == u"x"_s; }));
    goTo(u"0"_s);
    EXPECT_TRUE(isActive(u"[]"_s));
    QTest::qWait(200); // the launcher would have taken it by now
    EXPECT_TRUE(isActive(u"[]"_s));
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

TEST_F(LauncherPanelDesktopTests, closesByAClickAndGoesBackToTheEditor)
{
    open();
    press(u"h"_s);
    ASSERT_TRUE(comesTrue([this] { return m_model.query() == u"h"_s; }));
    const QList<QAbstractButton*> buttons = m_launcher.window().findChildren<QAbstractButton*>();
    const auto close = std::ranges::find(buttons, u"Close"_s, &QWidget::accessibleName);
    ASSERT_NE(close, buttons.end());
    const QPoint place = (*close)->mapToGlobal((*close)->rect().center());
    xdotool({u"mousemove"_s, QString::number(place.x()), QString::number(place.y()), u"click"_s, u"1"_s});
    EXPECT_TRUE(isClosed());
    ASSERT_TRUE(isActive(u"[]"_s));
    press(u"e"_s);
    EXPECT_TRUE(isActive(u"[e]"_s));
}

TEST_F(LauncherPanelDesktopTests, opensAgainByAClickRightAfterEscape)
{
    QGuiApplication::styleHints()->setMouseDoubleClickInterval(5000); // however busy the machine is
    QPushButton icon; // as in an old tray, which takes the press alone
    icon.setWindowFlags(Qt::X11BypassWindowManagerHint);
    icon.setGeometry(0, 0, 24, 24);
    QObject::connect(&icon, &QPushButton::pressed, &m_launcher, &LauncherPanelController::toggle);
    icon.show();
    ASSERT_TRUE(QTest::qWaitForWindowExposed(&icon));
    for (int click = 0; click < 2; ++click) {
        xdotool({u"mousemove"_s, u"12"_s, u"12"_s, u"click"_s, u"1"_s});
        EXPECT_TRUE(hasKeyboard(m_launcher.window())) << click;
        press(u"Escape"_s);
        EXPECT_TRUE(isClosed());
    }
    QGuiApplication::styleHints()->setMouseDoubleClickInterval(-1);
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

    const QString shiftF10 = u"shift+76"_s; // by its name, xdotool may press Alt with it
    for (const auto& [key, status] : {std::pair(u"Menu"_s, u"Pinned"_s), std::pair(shiftF10, u"Unpinned"_s)}) {
        press(key);
        ASSERT_TRUE(comesTrue([] { return QApplication::activePopupWidget(); })) << key.toStdString();
        xdotool({u"key"_s, u"Down"_s, u"Down"_s, u"Down"_s, u"Return"_s});
        EXPECT_TRUE(
            comesTrue([&, wanted = status] { return m_model.statusMessage() == wanted && !m_model.isLoading(); }));
    }

    xdotool({u"key"_s, u"Tab"_s, u"Tab"_s, u"space"_s, u"i"_s}); // the second scope button
    EXPECT_TRUE(comesTrue([this] { return m_model.query() == u"clip: i"_s; }));
}

TEST_F(LauncherPanelDesktopTests, leavesKeysToDialogs)
{
    const QString older = copyText(u"older"_s, std::chrono::seconds(60));
    const QString newer = copyText(u"newer"_s);
    const auto selected = [this] { return m_model.selectedResultID().value(); };
    open();
    press(u"ctrl+1"_s);
    EXPECT_TRUE(comesTrue([this] { return m_model.query() == u"clip: "_s && m_model.results().size() == 2; }));
    EXPECT_EQ(selected(), "clipboard:"_L1 + newer);

    press(u"ctrl+Delete"_s);
    ASSERT_TRUE(comesTrue([] { return QApplication::activeModalWidget(); }));
    ASSERT_TRUE(hasKeyboard(*QApplication::activeModalWidget()));
    press(u"Down"_s);
    press(u"ctrl+2"_s);
    press(u"Escape"_s);
    EXPECT_TRUE(comesTrue([] { return OpenDialog::titles().isEmpty(); }));
    EXPECT_EQ(m_model.query(), u"clip: "_s);
    EXPECT_EQ(selected(), "clipboard:"_L1 + newer);
    EXPECT_TRUE(storage->item(newer));

    ASSERT_TRUE(hasKeyboard(m_launcher.window()));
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
    ASSERT_TRUE(setDisplays(u"--setmonitor Left 640/169x800/211+0+0 screen"_s, {u"Left"_s}));
    ASSERT_TRUE(setDisplays(u"--setmonitor Right 640/169x800/211+640+0 none"_s, {u"Left"_s, u"Right"_s}));
    xdotool({u"mousemove"_s, u"900"_s, u"400"_s});
    open();
    const QWidget& panel = m_launcher.window();
    EXPECT_TRUE(comesTrue([&] { return panel.geometry().left() == 640; }));
    Form& form = openHalfFilledForm();
    ApplicationWindows::activate(m_launcher.previousWindow().value());
    ASSERT_TRUE(isActive(u"[]"_s));
    ASSERT_TRUE(setDisplays(u"--delmonitor Right"_s, {u"Left"_s}));
    EXPECT_TRUE(comesTrue([&] { return panel.geometry().left() == 0; }));
    presentWindow(form);
    EXPECT_TRUE(hasKeyboard(form));
    EXPECT_TRUE(comesTrue([&] { return form.screen()->geometry().contains(form.frameGeometry()); }));

    form.move(900, 0); // as if its user had been in it there
    ASSERT_TRUE(comesTrue([&] { return !isInSight(form); }));
    presentWindow(form);
    EXPECT_TRUE(comesTrue([&] { return isInSight(form); }));
    EXPECT_TRUE(hasKeyboard(form));
    EXPECT_TRUE(setDisplays(u"--delmonitor Left"_s, {u"screen"_s}));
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
    ASSERT_TRUE(setDisplays(u"--setmonitor Left 640/169x800/211+0+0 screen"_s, {u"Left"_s}));
    ASSERT_TRUE(setDisplays(u"--setmonitor Right 640/169x800/211+640+0 none"_s, {u"Left"_s, u"Right"_s}));
    open();
    constexpr quint32 byUser = 1, byProgram = 4;
    const quint32 hints = X11::Connection().numbers(desktopWindow(panel).id, "WM_NORMAL_HINTS").value(0);
    EXPECT_EQ(hints & (byUser | byProgram), 0);
    ASSERT_TRUE(setDisplays(u"--delmonitor Right"_s, {u"Left"_s}));
    EXPECT_TRUE(setDisplays(u"--delmonitor Left"_s, {u"screen"_s}));
}

TEST_F(LauncherPanelDesktopTests, pastesIntoAHalfFilledForm)
{
    copyText(u"copied before"_s);
    open();
    const Form& form = openHalfFilledForm();
    const QLineEdit& title = *form.findChild<QLineEdit*>();
    press(u"x"_s);
    const std::function<void()> waysToTheLauncher[] = {
        [this] { ApplicationWindows::activate(desktopWindow(m_launcher.window())); }, // as a click does
        [this] { m_launcher.toggle(); },
    };
    for (const auto& call : waysToTheLauncher) {
        call();
        ASSERT_TRUE(hasKeyboard(m_launcher.window()));
        press(u"Escape"_s);
        ASSERT_TRUE(hasKeyboard(form));
    }
    open();
    press(u"Return"_s);
    EXPECT_TRUE(comesTrue([&] { return title.text() == u"xcopied before"_s; })) << title.text().toStdString();
    ASSERT_TRUE(hasKeyboard(form));
    press(u"Escape"_s);
    EXPECT_TRUE(isActive(u"[]"_s));
}

TEST_F(LauncherPanelDesktopTests, takesKeysWhileAQuestionStandsOverAForm)
{
    open();
    Form& form = openHalfFilledForm();
    const auto question = Alert::open(&form, {.title = u"Cannot Save"_s});
    ASSERT_TRUE(hasKeyboard(*question));
    for (int call = 0; call < 3; ++call) {
        m_launcher.toggle();
        ASSERT_TRUE(hasKeyboard(m_launcher.window()));
        press(u"x"_s);
        EXPECT_TRUE(comesTrue([this] { return m_model.query() == u"x"_s; })) << call;
        call == 1 ? m_launcher.toggle() : press(u"Escape"_s);
        EXPECT_TRUE(isClosed());
        ASSERT_TRUE(hasKeyboard(*question));
    }

    open();
    bool hasLeft = false;
    QObject visit;
    whenUserLeaves(visit, [&] { hasLeft = true; });
    QProcess message;
    startEditor(message);
    ASSERT_TRUE(comesTrue([&] { return hasLeft; }));
    message.kill();
    message.waitForFinished();
    ASSERT_TRUE(hasKeyboard(m_launcher.window()));
    press(u"x"_s);
    EXPECT_TRUE(comesTrue([this] { return m_model.query() == u"x"_s; }));
    press(u"Escape"_s);
    ASSERT_TRUE(hasKeyboard(*question));

    open();
    Alert::open(&m_launcher.window(), {.title = u"Delete?"_s});
    ASSERT_TRUE(isActive(u"Delete?"_s));
    press(u"Escape"_s);
    ASSERT_TRUE(hasKeyboard(m_launcher.window()));
    xdotool({u"key"_s, u"6"_s, u"asterisk"_s, u"7"_s, u"Return"_s});
    EXPECT_TRUE(
        comesTrue([this] { return m_model.statusMessage().value_or(QString()).contains("could not complete"_L1); }));
    ASSERT_TRUE(hasKeyboard(m_launcher.window()));
    press(u"Escape"_s);
    ASSERT_TRUE(hasKeyboard(*question));
    press(u"Return"_s);
    EXPECT_TRUE(hasKeyboard(form));
}

TEST_F(LauncherPanelDesktopTests, comesWhileAFormIsLeftOpenAndMakesWayForIt)
{
    const ApplicationWindow editor = ApplicationWindows::active().value();
    open();
    Form& form = openHalfFilledForm();
    const auto callElsewhereAndComeBack = [&] {
        ApplicationWindows::activate(editor);
        ASSERT_TRUE(isActive(u"[]"_s));
        open();
        press(u"x"_s);
        EXPECT_TRUE(comesTrue([this] { return m_model.query() == u"x"_s; }));
        ApplicationWindows::activate(desktopWindow(form)); // as a click does
    };
    callElsewhereAndComeBack();
    EXPECT_TRUE(isClosed());
    ASSERT_TRUE(hasKeyboard(form));

    Alert::open(&form, {.title = u"Cannot Save"_s});
    ASSERT_TRUE(isActive(u"Cannot Save"_s));
    callElsewhereAndComeBack();
    ASSERT_TRUE(isActive(u"Cannot Save"_s));
    press(u"Return"_s);
    ASSERT_TRUE(hasKeyboard(form));
    EXPECT_TRUE(isClosed());
    press(u"Escape"_s);
    EXPECT_TRUE(isActive(u"[]"_s));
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

    const Form& form = openHalfFilledForm();
    const auto becomes = [&](const QString& text) {
        return comesTrue([&] { return form.findChild<QLineEdit*>()->text() == text; });
    };
    press(u"x"_s);
    ASSERT_TRUE(becomes(u"x"_s));
    ASSERT_TRUE(click(*question));
    press(u"Escape"_s);
    EXPECT_TRUE(comesTrue([&] { return !question; }));
    ASSERT_TRUE(hasKeyboard(form));
    press(u"x"_s);
    EXPECT_TRUE(becomes(u"xx"_s));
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

TEST_F(LauncherPanelDesktopTests, findsItsLettersOnEachKeyboard)
{
    constexpr quint8 control = 37, space = 65;
    const struct {
        QString layouts;
        quint8 key; // by its place
        QString query;
    } cases[] = {
        {u"ara,us"_s, 54, u"contacts: "_s}, // where Shift makes a sign of an Arabic letter
        {u"ara,fr"_s, 52, u"workflow: "_s}, {u"th,us"_s, 25, u"workflow: "_s}, {u"ru,us"_s, 25, u"workflow: "_s},
        {u"fr,us"_s, 52, u"workflow: "_s}, {u"us(dvorak),us"_s, 59, u"workflow: "_s},
        {u"us(dvorak),us"_s, 25, {}}, // a comma
    };
    open();
    for (const auto& [names, key, query] : cases) {
        const Layouts layouts(names);
        m_model.setScopePrefix({});
        Layouts::press({control, Layouts::shift, key});
        Layouts::press({space});
        EXPECT_TRUE(comesTrue([&] { return m_model.query() == query + u' '; }))
            << names.toStdString() << ": " << m_model.query().toStdString();
    }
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

    QInputMethodEvent finished; // without the sign that begins the next syllable
    finished.setCommitString(u"녀"_s);
    QApplication::sendEvent(&field, &finished);
    EXPECT_EQ(field.text(), u"녀"_s);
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

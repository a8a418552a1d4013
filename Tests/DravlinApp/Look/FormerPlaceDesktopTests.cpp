#include "DravlinApp/Panel/LauncherOverEditor.h"

#include "Actions/CommandDispatch.h"
#include "Actions/Delivery.h"
#include "DravlinApp/Viewer.h"
#include "Launcher/Errand.h"
#include "Look/Alert.h"
#include "Look/Form.h"
#include "Look/FormerPlace.h"
#include "Look/Page.h"
#include "Look/Windows.h"
#include "Pasteboard/Pasteboard.h"
#include "Support/WindowProperties.h"
#include "Workspace/WorkspacePreferences.h"

#include <QLineEdit>
#include <QTest>

#include <csignal>

using namespace Qt::StringLiterals;
using FormerPlaceDesktopTests = LauncherOverEditor;

namespace {

void activateBeforeQtHearsOfIt(const ApplicationWindow& window)
{
    ApplicationWindows::activate(window);
    for (const QDeadlineTimer patience(3'000); !ApplicationWindows::isActive(window);)
        ASSERT_FALSE(patience.hasExpired());
}

// On all workspaces, as Xfce's is. Window managers ask only new windows what they are.
void becomeWallpaper(const ApplicationWindow& window)
{
    const QString number = QString::number(window.id);
    outputOf(u"xdotool"_s, {u"windowunmap"_s, u"--sync"_s, number});
    const quint32 type = X11::Connection().atom("_NET_WM_WINDOW_TYPE_DESKTOP");
    const QByteArray value(reinterpret_cast<const char*>(&type), sizeof type);
    setProperty(window.id, "_NET_WM_WINDOW_TYPE", XCB_ATOM_ATOM, 32, value);
    outputOf(u"xdotool"_s, {u"windowmap"_s, u"--sync"_s, number, u"set_desktop_for_window"_s, number, u"-1"_s});
}

// The test desktop has started it, and this program, too.
pid_t windowManager()
{
    return outputOf(u"pgrep"_s, {u"--parent"_s, QString::number(getppid()), u"openbox|xfwm4"_s}).trimmed().toInt();
}

}

TEST_F(FormerPlaceDesktopTests, givesTheKeyboardBack)
{
    for (const auto& leave :
        {std::function([] { press(u"Escape"_s); }), std::function([this] { m_launcher.toggle(); })}) {
        open();
        leave();
        EXPECT_TRUE(isClosed());
        EXPECT_TRUE(isActive(u"[]"_s));
    }
}

TEST_F(FormerPlaceDesktopTests, forgetsAWindowThatWasPutAway)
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
TEST_F(FormerPlaceDesktopTests, goesBackToANativeWindowOfAWaylandDesktop)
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

TEST_F(FormerPlaceDesktopTests, goesBackToAQuestionThatWouldCloseWithIt)
{
    const auto question = Alert::open(&m_launcher.window(), {.title = u"Workflows"_s});
    ASSERT_TRUE(hasKeyboard(*question));
    m_launcher.toggle();
    ASSERT_TRUE(hasKeyboard(m_launcher.window()));
    m_launcher.toggle();
    ASSERT_TRUE(question);
    EXPECT_TRUE(hasKeyboard(*question));
}

TEST_F(FormerPlaceDesktopTests, knowsOfTheKeyboardThatCameBelowABriefQuestion)
{
    open();
    const pid_t manager = windowManager();
    ASSERT_GT(manager, 0);
    const auto question = [this] { return Alert::open(&m_launcher.window(), {.title = u"Workflows"_s}); };
    const auto first = question();
    ASSERT_TRUE(hasKeyboard(*first));
    first->accept();
    activateBeforeQtHearsOfIt(desktopWindow(m_launcher.window()));
    {
        ::kill(manager, SIGSTOP);
        const auto goOn = qScopeGuard([manager] { ::kill(manager, SIGCONT); });
        const auto brief = question();
        QCoreApplication::processEvents();
        brief->accept();
    }
    QTest::qWait(300); // Qt takes a while to notice that its former window has lost the keyboard
    EXPECT_TRUE(hasKeyboard(m_launcher.window()));
}

TEST_F(FormerPlaceDesktopTests, goesBackToAToolWindowAndPastesThere)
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

TEST_F(FormerPlaceDesktopTests, goesBackToTheProgramThatTheUserCameFromLast)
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

TEST_F(FormerPlaceDesktopTests, passesOverAWindowThatHasTheKeyboardForAMoment)
{
    const ApplicationWindow editor = ApplicationWindows::active().value();
    Page tool({.title = u"Tool"_s, .size = {300, 200}});
    tool.present();
    ASSERT_TRUE(hasKeyboard(tool));
    ApplicationWindows::activate(editor);
    ASSERT_TRUE(isActive(u"[]"_s));
    open();
    const auto question = Alert::open(&m_launcher.window(), {.title = u"Delete Snippet?"_s});
    ASSERT_TRUE(hasKeyboard(*question));
    activateBeforeQtHearsOfIt(desktopWindow(tool)); // as Xfce's window manager does when a window closes
    question->reject();
    ASSERT_TRUE(hasKeyboard(m_launcher.window()));
    press(u"Escape"_s);
    EXPECT_TRUE(isClosed());
    EXPECT_TRUE(isActive(u"[]"_s));
}

TEST_F(FormerPlaceDesktopTests, goesBackFromAToolWindowToWhereTheUserWas)
{
    const ApplicationWindow editor = ApplicationWindows::active().value();
    Page updates({.title = u"Updates"_s, .size = {300, 200}});
    Page chat({.title = u"Chat"_s, .size = {300, 200}});
    const auto openAndCloseChat = [&](const ApplicationWindow& other) {
        open();
        m_launcher.prepareForDedicatedToolWindow();
        activateBeforeQtHearsOfIt(other); // as Xfce's window manager does until the next window has come
        QCoreApplication::processEvents();
        chat.present();
        ASSERT_TRUE(hasKeyboard(chat));
        press(u"Escape"_s);
    };
    updates.present();
    ASSERT_TRUE(hasKeyboard(updates));
    openAndCloseChat(editor);
    EXPECT_TRUE(hasKeyboard(updates));
    ApplicationWindows::activate(editor);
    ASSERT_TRUE(isActive(u"[]"_s));
    openAndCloseChat(desktopWindow(updates));
    EXPECT_TRUE(isActive(u"[]"_s));
}

TEST_F(FormerPlaceDesktopTests, letsTheUserGoFromAWindowThatWasCalledAgain)
{
    const ApplicationWindow editor = ApplicationWindows::active().value();
    Page tool({.title = u"Tool"_s, .size = {300, 200}});
    for (int call = 0; call < 2; ++call) {
        tool.present();
        ASSERT_TRUE(hasKeyboard(tool));
    }
    activateBeforeQtHearsOfIt(editor);
    EXPECT_FALSE(Keyboard::now().isOurs);
}

TEST_F(FormerPlaceDesktopTests, goesOnAfterAMessageThatCameUpByItself)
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
    const auto start = [&] {
        hasLeft = false;
        startEditor(message);
        return comesTrue([&] { return hasLeft; });
    };
    ASSERT_TRUE(start());
    close();
    ASSERT_TRUE(hasKeyboard(m_launcher.window()));

    ASSERT_TRUE(start());
    ApplicationWindows::activate(desktopWindow(m_launcher.window())); // as a click does
    ASSERT_TRUE(hasKeyboard(m_launcher.window()));
    xdotool({u"key"_s, u"6"_s, u"asterisk"_s, u"7"_s, u"Return"_s});
    EXPECT_TRUE(isActive(u"[42]"_s));
    EXPECT_TRUE(ApplicationWindows::isActive(editor));

    close();
    m_editor.kill();
    m_editor.waitForFinished();
    open();
    ASSERT_TRUE(start());
    close(); // no other window is left that could get the keyboard
    EXPECT_TRUE(hasKeyboard(m_launcher.window()));
}

TEST_F(FormerPlaceDesktopTests, leavesAProgramMinimizedWhenAToolWindowCloses)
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

TEST_F(FormerPlaceDesktopTests, leavesAProgramMinimizedThatWasPutAwayBehindTheLauncher)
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
TEST_F(FormerPlaceDesktopTests, pastesWhereTheUserHasJustClicked)
{
    const ApplicationWindow editor = ApplicationWindows::active().value();
    Page tool({.title = u"Tool"_s, .size = {300, 200}});
    tool.present();
    ASSERT_TRUE(hasKeyboard(tool));
    activateBeforeQtHearsOfIt(editor);
    open();
    EXPECT_EQ(m_launcher.pasteTarget()->id, editor.id);
    press(u"Escape"_s);
    EXPECT_TRUE(isActive(u"[]"_s));
}

TEST_F(FormerPlaceDesktopTests, pastesIntoTheWindowThatIsAboutToGetTheKeyboard)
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

TEST_F(FormerPlaceDesktopTests, goesBackToWhereAHalfFilledFormWasCalledFrom)
{
    const ApplicationWindow editor = ApplicationWindows::active().value();
    Page tool({.title = u"Tool"_s, .size = {300, 200}});
    const auto edit = [this] {
        const QPointer form = new Form(&m_launcher.window(), u"Edit Note"_s, {});
        form->addField(u"Title"_s, u"Seeds"_s);
        form->keepDraft({u"note"_s, u"seeds"_s});
        form->present({{u"Cancel"_s}});
        return form;
    };
    const auto callFormFrom = [&](const ApplicationWindow& place) {
        tool.present();
        ASSERT_TRUE(hasKeyboard(tool));
        open();
        const auto form = edit();
        ASSERT_TRUE(hasKeyboard(*form));
        ApplicationWindows::activate(place);
        ASSERT_TRUE(comesTrue([&] { return ApplicationWindows::isActive(place); }));
        open();
        edit();
        ASSERT_TRUE(hasKeyboard(*form));
        EXPECT_TRUE(isInFront(*form));
        press(u"Escape"_s);
        ASSERT_TRUE(hasKeyboard(m_launcher.window()));
        press(u"Escape"_s);
        ASSERT_TRUE(isClosed());
    };
    callFormFrom(editor);
    EXPECT_TRUE(isActive(u"[]"_s));
    callFormFrom(desktopWindow(tool));
    EXPECT_TRUE(hasKeyboard(tool));
}

TEST_F(FormerPlaceDesktopTests, closesWhenTheUserGoesFromItsFormToAnotherProgramAndBack)
{
    const ApplicationWindow editor = ApplicationWindows::active().value();
    open();
    Form& form = openHalfFilledForm();
    ApplicationWindows::activate(editor);
    EXPECT_TRUE(isClosed());

    const auto openOverAndComeBackTo = [&](const QWidget& window) {
        ApplicationWindows::activate(desktopWindow(window)); // as a click does
        ASSERT_TRUE(hasKeyboard(window));
        open();
        bool hasLeft = false;
        QObject visit;
        whenUserLeaves(visit, [&] { hasLeft = true; });
        ApplicationWindows::activate(editor);
        ASSERT_TRUE(comesTrue([&] { return hasLeft; }));
        EXPECT_TRUE(m_launcher.window().isVisible()) << "they may come back by a click, and paste into the program";
        ApplicationWindows::activate(desktopWindow(window));
        EXPECT_TRUE(hasKeyboard(window));
    };
    openOverAndComeBackTo(form);
    EXPECT_TRUE(isClosed()) << "it would cover the form";
    openOverAndComeBackTo(*Alert::open(&form, {.title = u"Cannot Save"_s}));
    EXPECT_TRUE(isClosed());
    form.reject();

    Page tool({.title = u"Tool"_s, .size = {300, 200}, .minimumSize = QSize(100, 50)});
    tool.present();
    openOverAndComeBackTo(tool);
    EXPECT_TRUE(isClosed());
    tool.setGeometry(20, 40, 100, 50);
    openOverAndComeBackTo(tool);
    EXPECT_TRUE(m_launcher.window().isVisible()) << "it stands beside the tool";
}

TEST_F(FormerPlaceDesktopTests, closesWhenTheUserGoesFromItsFormToAnotherWorkspaceAndBack)
{
    const ApplicationWindow editor = ApplicationWindows::active().value();
    QProcess desktop;
    const auto end = qScopeGuard([&] {
        desktop.kill();
        desktop.waitForFinished();
    });
    startEditor(desktop);
    const ApplicationWindow wallpaper = ApplicationWindows::active().value();
    becomeWallpaper(wallpaper);
    ApplicationWindows::activate(editor);
    ASSERT_TRUE(comesTrue([&] { return ApplicationWindows::isActive(editor); }));

    open();
    const Form& form = openHalfFilledForm();
    xdotool({u"set_desktop"_s, u"1"_s});
    EXPECT_TRUE(isClosed());
    open();
    press(u"x"_s);
    EXPECT_TRUE(comesTrue([this] { return m_model.query() == u"x"_s; }));
    bool isInWallpaper = false;
    QObject visit;
    whenUserLeaves(visit, [&] { isInWallpaper = ApplicationWindows::isActive(wallpaper); });
    press(u"Escape"_s);
    EXPECT_TRUE(isClosed());
    ASSERT_TRUE(comesTrue([&] { return isInWallpaper; }));
    xdotool({u"set_desktop"_s, u"0"_s});
    EXPECT_TRUE(hasKeyboard(form));
    press(u"Escape"_s);
    EXPECT_TRUE(comesTrue([&] { return ApplicationWindows::isActive(editor); })) << "the wallpaper may have it";
}

TEST_F(FormerPlaceDesktopTests, staysBehindItsFormWhenAMessageComesUpByItself)
{
    open();
    openHalfFilledForm();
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
TEST_F(FormerPlaceDesktopTests, knowsWhereTheUserWasWhenItIsCalledRightAsAFormCloses)
{
    const ApplicationWindow editor = ApplicationWindows::active().value();
    open();
    press(u"Escape"_s);
    ASSERT_TRUE(isActive(u"[]"_s));
    ApplicationWindows::minimize(editor);
    ASSERT_TRUE(comesTrue([] { return !ApplicationWindows::active() && !QGuiApplication::focusWindow(); }));
    open();
    ASSERT_FALSE(m_launcher.previousWindow());
    Form& form = openHalfFilledForm();
    m_launcher.hide();

    ApplicationWindows::activate(editor);
    ASSERT_TRUE(isActive(u"[]"_s));
    ASSERT_TRUE(comesTrue([this] { return m_launcher.previousWindow(); }));
    ApplicationWindows::activate(desktopWindow(form)); // as a click does
    ASSERT_TRUE(hasKeyboard(form));
    form.reject();
    m_launcher.toggle();
    ASSERT_TRUE(m_launcher.previousWindow());
    EXPECT_EQ(m_launcher.previousWindow()->id, editor.id);
}

TEST_F(FormerPlaceDesktopTests, staysWithAFormThatGnomeCallsAnIconForAMoment)
{
    const auto restore =
        qScopeGuard([before = qgetenv("XDG_CURRENT_DESKTOP")] { qputenv("XDG_CURRENT_DESKTOP", before); });
    qputenv("XDG_CURRENT_DESKTOP", "GNOME");
    open();
    Form& form = openHalfFilledForm();
    ASSERT_TRUE(hasKeyboard(form));
    QHideEvent mistake;
    QSpontaneKeyEvent::setSpontaneous(&mistake);
    qApp->notify(&form, &mistake); // others would call it ours
    m_launcher.toggle();
    EXPECT_TRUE(hasKeyboard(m_launcher.window()));
}

TEST_F(FormerPlaceDesktopTests, staysBehindAToolWindowWhenItIsNotToHide)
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

#include "Look/Windows.h"

#include "Desktop/OwnWindows.h"
#include "DravlinApp/Dialogs.h"
#include "Look/FileDialog.h"
#include "Look/Form.h"
#include "Look/Page.h"
#include "Look/Repeats.h"
#include "Support/Programs.h"
#include "Support/RunningCompositor.h"
#include "Support/WindowProperties.h"

#include <QScreen>
#include <QStyleHints>
#include <QTreeView>

using namespace Qt::StringLiterals;

namespace {

void xdotool(const QString& arguments) { outputOf(u"xdotool"_s, arguments.split(u' ')); }

bool getsKeyboard(const QWidget& window)
{
    return comesTrue([&] { return QApplication::activeWindow() == &window; });
}

// Above all others, like the panel.
struct WindowsDesktopTests : testing::Test {
    WindowsDesktopTests()
    {
        owner.resize(900, 560);
        presentWindow(owner);
        EXPECT_TRUE(getsKeyboard(owner));
    }

    QWidget owner{nullptr, Qt::Tool | Qt::FramelessWindowHint | Qt::WindowStaysOnTopHint};
};

}

TEST_F(WindowsDesktopTests, anAlertIsAnsweredByKeys)
{
    const std::pair<QString, QString> cases[] = {
        {u"Return"_s, u"merge"_s},
        {u"Escape"_s, u"cancelled"_s},
        {u"Tab Return"_s, u"replace"_s},
        {u"Tab space"_s, u"replace"_s},
        {u"shift+Tab KP_Enter"_s, u"cancelled"_s},
    };
    for (const auto& [keys, expected] : cases) {
        QString answer;
        const auto note = [&](const QString& name) { return [&answer, name] { answer = name; }; };
        const auto alert = Alert::open(&owner,
            {.title = u"Import?"_s,
                .buttons = {{u"Merge"_s, note(u"merge"_s)}, {u"Replace"_s, note(u"replace"_s)}, {u"Cancel"_s}},
                .cancelled = note(u"cancelled"_s)});
        ASSERT_TRUE(getsKeyboard(*alert));
        xdotool(u"key "_s + keys);
        ASSERT_TRUE(comesTrue([&] { return !answer.isEmpty(); }));
        EXPECT_EQ(answer, expected) << keys.toStdString();
        ASSERT_TRUE(getsKeyboard(owner));
    }
}

TEST_F(WindowsDesktopTests, anAlertStaysAboveThePanelWhoeverOwnsIt)
{
    QWidget hidden;
    QGuiApplication::styleHints()->setMouseDoubleClickInterval(0); // each is read before the click
    for (QWidget* const asker : {&owner, &hidden, static_cast<QWidget*>(nullptr)}) {
        const auto alert = Alert::open(asker, {.title = u"Allow?"_s});
        ASSERT_TRUE(getsKeyboard(*alert));
        // What lies on top gets the click.
        const QPushButton* const button = alert->findChild<QPushButton*>();
        const QPoint middle = button->mapToGlobal(button->rect().center());
        ASSERT_TRUE(owner.geometry().contains(middle));
        xdotool(u"mousemove %1 %2 click 1"_s.arg(middle.x()).arg(middle.y()));
        ASSERT_TRUE(comesTrue([&] { return alert.isNull(); }));
    }
    QGuiApplication::styleHints()->setMouseDoubleClickInterval(-1);
}

TEST_F(WindowsDesktopTests, aFormIsFilledRefusedAndSavedByKeys)
{
    auto* const form = new Form(&owner, u"New Note"_s, {});
    const QLineEdit* const title = form->addField(u"Title"_s);
    const TextWell* const body = form->addTextWell(u"Body"_s);
    const QCheckBox* const favorite = form->addCheckBox(u"Favorite"_s, false);
    QString saved;
    const auto save = [&](const Form::Reply& reply) {
        if (title->text().isEmpty())
            return reply.refuse(u"Cannot Save"_s, {});
        saved = title->text() + u'|' + body->text() + (favorite->isChecked() ? u"|favorite"_s : QString());
        reply.accept();
    };
    form->present({{u"Save"_s, save}, {u"Cancel"_s}});
    ASSERT_TRUE(getsKeyboard(*form));

    xdotool(u"key Return"_s);
    ASSERT_TRUE(getsKeyboard(OpenDialog(u"Cannot Save"_s).window()));
    xdotool(u"key Escape"_s);
    ASSERT_TRUE(getsKeyboard(*form));
    xdotool(u"key a Tab b Return c Tab space shift+Tab ctrl+Return"_s);
    ASSERT_TRUE(comesTrue([&] { return !saved.isEmpty(); }));
    EXPECT_EQ(saved, u"a|b\nc|favorite"_s);
}

TEST_F(WindowsDesktopTests, aDialogGivesTheKeyboardBackToItsOwner)
{
    Page settings({.title = u"Settings"_s, .size = {600, 400}}); // the window manager might prefer it
    settings.present();
    ASSERT_TRUE(getsKeyboard(settings));
    presentWindow(owner);
    ASSERT_TRUE(getsKeyboard(owner));

    QWidget section(&owner); // as the settings have several
    const std::function<void()> dialogs[] = {
        [&] { Alert::open(&section, {.title = u"Allow?"_s}); },
        [&] { FileDialog::chooseExisting(&section, u"Import"_s, u"Import"_s, [](const QString&) {}); },
    };
    for (const auto& open : dialogs) {
        open();
        ASSERT_TRUE(comesTrue([this] { return QApplication::activeWindow() && !owner.isActiveWindow(); }));
        xdotool(u"key Escape"_s);
        EXPECT_TRUE(getsKeyboard(owner));
    }
}

TEST_F(WindowsDesktopTests, aClickOnItsOwnerLeavesTheKeyboardToADialog)
{
    FileDialog::chooseNew(&owner, u"Export"_s, u"Export"_s, {}, [](const QString&) {});
    ASSERT_TRUE(comesTrue([this] { return QApplication::activeWindow() && !owner.isActiveWindow(); }));
    const QPointer dialog = QApplication::activeWindow();
    const QPoint corner = owner.geometry().bottomLeft() + QPoint(10, -10);
    ASSERT_FALSE(dialog->frameGeometry().contains(corner));
    xdotool(u"mousemove %1 %2 click 1"_s.arg(corner.x()).arg(corner.y()));
    const auto* const field = dialog->findChild<QLineEdit*>();
    EXPECT_TRUE(comesTrue([&] { // it had the keyboard before, too
        xdotool(u"key a"_s);
        return field->text().endsWith(u"aaa"_s);
    }));
    xdotool(u"key Escape"_s);
    EXPECT_TRUE(getsKeyboard(owner));
}

TEST_F(WindowsDesktopTests, filesHaveTheirSizeBesideThemAfterADialogForFolders)
{
    FileDialog::chooseFolder(&owner, u"Folder"_s, u"Choose"_s, {}, [](const QString&) {});
    const QPointer folders = owner.findChild<QFileDialog*>();
    folders->reject();
    ASSERT_TRUE(comesTrue([&] { return !folders; })); // by then, Qt remembers its columns for the next one
    FileDialog::chooseExisting(&owner, u"Import"_s, u"Import"_s, [](const QString&) {});
    EXPECT_FALSE(owner.findChild<QFileDialog*>()->findChild<QTreeView*>()->isColumnHidden(1));
}

TEST_F(WindowsDesktopTests, aWindowComesFromAnotherWorkspace)
{
    Page settings({.title = u"Settings"_s, .size = {600, 400}});
    settings.present();
    ASSERT_TRUE(getsKeyboard(settings));
    xdotool(u"set_desktop 1"_s);
    ASSERT_TRUE(comesTrue([&] { return !ApplicationWindows::isOnScreen(desktopWindow(settings)); }));
    settings.present();
    EXPECT_TRUE(comesTrue([&] { return ApplicationWindows::isActive(desktopWindow(settings)); }));
    EXPECT_EQ(outputOf(u"xdotool"_s, {u"get_desktop"_s}), "1\n");
    xdotool(u"set_desktop 0"_s);
}

TEST_F(WindowsDesktopTests, aKeyThatIsStillDownBelongsToTheWindowBefore)
{
    struct PressCounter : QObject {
        bool eventFilter(QObject* receiver, QEvent* event) override
        {
            count += event->type() == QEvent::KeyPress && receiver == QGuiApplication::focusWindow();
            return false;
        }
        int count = 0;
    } presses;
    qApp->installEventFilter(&presses);
    for (const QString& key : {u"Return"_s, u"a"_s}) {
        xdotool(u"keydown "_s + key);
        EXPECT_TRUE(comesTrue([&] { return presses.count > 0; }));
        auto* const field = new QLineEdit;
        const auto alert =
            Alert::open(&owner, {.title = u"Rename?"_s, .content = field, .buttons = {{u"Rename"_s, [] {}}}});
        field->setFocus();
        ASSERT_TRUE(getsKeyboard(*alert));
        presses.count = 0;
        EXPECT_TRUE(comesTrue([&] { return !alert || presses.count >= 3; }));
        xdotool(u"keyup "_s + key);
        ASSERT_TRUE(alert) << key.toStdString();
        EXPECT_EQ(field->text(), QString());
        xdotool(u"key b Return"_s);
        EXPECT_TRUE(comesTrue([&] { return !alert; }));
        ASSERT_TRUE(getsKeyboard(owner));
        presses.count = 0;
    }
}

TEST_F(WindowsDesktopTests, aSecondReturnAnswersNothingThatNobodyHasRead)
{
    QGuiApplication::styleHints()->setMouseDoubleClickInterval(2'000); // however busy the machine is
    xdotool(u"key Return"_s);
    const auto alert = Alert::open(&owner, {.title = u"Trust?"_s, .buttons = {{u"Trust"_s, [] {}}}});
    ASSERT_TRUE(getsKeyboard(*alert));
    xdotool(u"key Return"_s);
    QTest::qWait(2'000);
    ASSERT_TRUE(alert);
    xdotool(u"key Return"_s);
    EXPECT_TRUE(comesTrue([&] { return !alert; }));
    QGuiApplication::styleHints()->setMouseDoubleClickInterval(-1);
}

TEST_F(WindowsDesktopTests, aReturnThatAnInputMethodHandsBackIsAFirstOne)
{
    QGuiApplication::styleHints()->setMouseDoubleClickInterval(10'000); // however busy the machine is
    const auto hurryNoMore = qScopeGuard([] { QGuiApplication::styleHints()->setMouseDoubleClickInterval(-1); });
    xdotool(u"key a"_s);
    constexpr quint32 returnCode = 36;
    QKeyEvent handedBack(QEvent::KeyPress, Qt::Key_Return, {}, returnCode, 0, 0); // by a Korean one, without its time
    QApplication::sendEvent(QGuiApplication::focusObject(), &handedBack);
    auto* const field = new QLineEdit;
    const auto alert = Alert::open(&owner, {.title = u"Trust?"_s, .content = field, .buttons = {{u"Trust"_s, [] {}}}});
    field->setFocus();
    ASSERT_TRUE(getsKeyboard(*alert));
    xdotool(u"key Return b"_s);
    EXPECT_TRUE(comesTrue([&] { return !alert || field->text() == u"b"_s; }));
    EXPECT_TRUE(alert);
}

TEST_F(WindowsDesktopTests, knowsARepetitionByTheMomentOfItsRelease)
{
    QLineEdit field(&owner);
    field.show();
    field.setFocus();
    int runs = 0;
    QObject::connect(&field, &QLineEdit::returnPressed, [&] {
        ++runs;
        allowRepeats(); // as the volume does
    });
    const auto send = [this](QEvent::Type type, int key, quint32 code, quint64 time) {
        QKeyEvent event(type, key, {}, code, 0, 0, key == Qt::Key_Return ? QString() : QString(QChar(key)));
        event.setTimestamp(time);
        QApplication::sendEvent(owner.windowHandle(), &event);
    };
    send(QEvent::KeyPress, Qt::Key_A, 38, 1'000);
    send(QEvent::KeyRelease, Qt::Key_A, 38, 1'001);
    // As of a program that types without a pause, where an input method looks at each key.
    send(QEvent::KeyRelease, Qt::Key_M, 58, 1'005);
    send(QEvent::KeyPress, Qt::Key_M, 58, 1'005);
    EXPECT_EQ(field.text(), u"AM"_s);

    send(QEvent::KeyPress, Qt::Key_B, 56, 1'100);
    send(QEvent::KeyRelease, Qt::Key_B, 56, 1'100);
    allowRepeats(); // as Alt+Space does
    send(QEvent::KeyPress, Qt::Key_B, 56, 1'100); // the same press again, which had to wait for a slow paste
    EXPECT_EQ(field.text(), u"AMBB"_s);

    send(QEvent::KeyPress, Qt::Key_Return, 36, 2'000);
    send(QEvent::KeyRelease, Qt::Key_Return, 36, 2'660); // held
    send(QEvent::KeyPress, Qt::Key_Return, 36, 2'660);
    EXPECT_EQ(runs, 1);
    send(QEvent::KeyRelease, Qt::Key_Return, 36, 2'700);
    send(QEvent::KeyPress, Qt::Key_Return, 36, 2'800);
    EXPECT_EQ(runs, 2);
}

TEST_F(WindowsDesktopTests, anotherKeyCountsAsSoonAsTheLastIsReleased)
{
    const auto alert = Alert::open(&owner, {.title = u"Delete?"_s});
    ASSERT_TRUE(getsKeyboard(*alert));
    for (const auto& [type, key] :
        {std::pair(QEvent::KeyRelease, Qt::Key_Return), {QEvent::KeyPress, Qt::Key_Escape}}) {
        QKeyEvent event(type, key, {});
        event.setTimestamp(1'000);
        QApplication::sendEvent(alert, &event);
    }
    EXPECT_EQ(OpenDialog::titles(), QStringList());
}

// As when a hot key opens the second one, for which the launcher makes way.
TEST_F(WindowsDesktopTests, aFormBesideAnotherTakesKeysAndLeavesItIts)
{
    const auto openForm = [this](const QString& title) {
        auto* const form = new Form(&owner, title, {});
        form->addField(title);
        form->present({{u"Cancel"_s}});
        return QPointer(form);
    };
    const auto first = openForm(u"New Note"_s);
    ASSERT_TRUE(getsKeyboard(*first));
    owner.hide();
    const auto second = openForm(u"Ask AI"_s);
    ASSERT_TRUE(getsKeyboard(*second));
    for (const auto& form : {second, first, second}) {
        presentWindow(*form);
        ASSERT_TRUE(getsKeyboard(*form));
        xdotool(u"key a"_s);
        EXPECT_TRUE(comesTrue([&] { return form->findChild<QLineEdit*>()->text().startsWith(u'a'); }));
    }
    xdotool(u"key Escape"_s);
    EXPECT_TRUE(comesTrue([&] { return second.isNull(); }));
    EXPECT_TRUE(getsKeyboard(*first));
    xdotool(u"key Escape"_s);
    EXPECT_TRUE(comesTrue([&] { return first.isNull(); }));
}

TEST_F(WindowsDesktopTests, aWindowThatComesBackAtOnceIsActive)
{
    owner.hide();
    presentWindow(owner);
    EXPECT_TRUE(getsKeyboard(owner));
}

TEST_F(WindowsDesktopTests, anOpenWindowComesAsANewOneWhereOthersGetNoKeyboard)
{
    QWidget other;
    presentWindow(other);
    ASSERT_TRUE(getsKeyboard(other));
    const auto isNewer = [&] { return ApplicationWindows::hasComeSince(desktopWindow(other), desktopWindow(owner)); };
    ASSERT_FALSE(isNewer());

    X11::Connection connection;
    const auto known = connection.numbers(connection.root(), "_NET_SUPPORTED");
    setNumbers(connection.root(), "_NET_SUPPORTED", {connection.atom("_NET_ACTIVE_WINDOW")}); // as on Sway and dwm
    presentWindow(owner);
    EXPECT_TRUE(comesTrue(isNewer));
    EXPECT_TRUE(getsKeyboard(owner));

    const RunningCompositor sway; // which doesn't tell whether the owner of a question is on another workspace
    QDialog question(&owner);
    presentWindow(question);
    ASSERT_TRUE(getsKeyboard(question));
    presentWindow(other);
    ASSERT_TRUE(getsKeyboard(other));
    ASSERT_FALSE(isNewer());
    presentWindow(question);
    EXPECT_TRUE(comesTrue(isNewer));
    EXPECT_TRUE(getsKeyboard(question));
    setNumbers(connection.root(), "_NET_SUPPORTED", known);
}

TEST_F(WindowsDesktopTests, aQuestionBringsItsOwnerAlong)
{
    QDialog question(&owner);
    presentWindow(question);
    ASSERT_TRUE(getsKeyboard(question));
    const QPoint beside = owner.screen()->geometry().bottomRight() * 2; // where dwm keeps other workspaces
    owner.move(beside);
    question.move(beside);
    ASSERT_TRUE(comesTrue([&] { return !isInSight(owner) && !isInSight(question); }));
    presentWindow(question);
    EXPECT_TRUE(comesTrue([&] { return isInSight(owner) && isInSight(question); }));
    EXPECT_TRUE(getsKeyboard(question));
}

TEST_F(WindowsDesktopTests, aLateQuestionIsNotAnsweredByWhatIsTypedElsewhere)
{
    QWidget asker;
    presentWindow(asker);
    ASSERT_TRUE(getsKeyboard(asker));
    QLineEdit elsewhere;
    presentWindow(elsewhere);
    ASSERT_TRUE(getsKeyboard(elsewhere));
    const auto alert = Alert::open(&asker, {.title = u"Install?"_s, .comesLate = true});
    ASSERT_TRUE(QTest::qWaitForWindowExposed(alert));
    xdotool(u"key a space b"_s);
    EXPECT_TRUE(comesTrue([&] { return elsewhere.text() == "a b"_L1; }));
    EXPECT_TRUE(alert);
}

TEST_F(WindowsDesktopTests, aPageOpensInTheMiddleAndClosingHidesIt)
{
    owner.hide();
    Page page({.title = u"Chat"_s, .size = {600, 400}, .minimumSize = QSize(300, 200)});
    QLineEdit* const message = Controls::field(u"Message"_s);
    QStringList happened;
    page.add(new TextWell(u"Conversation"_s, TextWell::Kind::readOnly));
    page.addRow({message, Controls::defaultButton(u"Send"_s, [&] { happened.append(message->text()); })});
    QObject::connect(&page, &Page::closed, [&] { happened.append(u"closed"_s); });

    QSet<QPoint> places;
    for (int time = 0; time < 2; ++time) {
        page.move(0, 0);
        page.present(message);
        ASSERT_TRUE(getsKeyboard(page));
        EXPECT_LT((page.geometry().center() - page.screen()->geometry().center()).manhattanLength(), 40);
        places.insert(page.pos());
        xdotool(u"key End a Return Escape"_s);
        ASSERT_TRUE(comesTrue([&] { return page.isHidden(); }));
    }
    EXPECT_EQ(happened, QStringList({u"a"_s, u"closed"_s, u"aa"_s, u"closed"_s}));
    EXPECT_EQ(places.size(), 1) << "it opened elsewhere the second time";
}

// Its list of completions is still open at that moment, and the window manager would choose the other window.
TEST_F(WindowsDesktopTests, theKeyboardComesBackFromAFileDialogWhosePathWasTyped)
{
    QWidget other;
    presentWindow(other);
    ASSERT_TRUE(getsKeyboard(other));
    presentWindow(owner);
    ASSERT_TRUE(getsKeyboard(owner));
    QLineEdit field(&owner);
    field.show();
    field.setFocus();
    QString chosen;
    const QString folder = QDir::homePath() + u"/garden"_s;
    ASSERT_TRUE(QDir().mkpath(folder));
    FileDialog::chooseFolder(&owner, u"Folder"_s, u"Choose"_s, {}, [&](const QString& path) { chosen = path; });
    ASSERT_TRUE(comesTrue([&] { return QApplication::activeWindow() != &owner; }));
    xdotool(u"type "_s + folder);
    ASSERT_TRUE(comesTrue([] { return QApplication::activePopupWidget(); }));
    xdotool(u"key Return"_s);
    EXPECT_TRUE(comesTrue([&] { return chosen == folder; }));
    EXPECT_TRUE(comesTrue([&] { return QApplication::focusWidget() == &field; }));
}

TEST_F(WindowsDesktopTests, goBehindNoneThatHasClosed)
{
    QWidget other;
    other.show();
    ASSERT_TRUE(getsKeyboard(other));
    const auto isKnown = [window = desktopWindow(other)] { return ApplicationWindows::countsAsShown(window); };
    other.hide();
    ASSERT_TRUE(comesTrue([&] { return !isKnown(); }));
    putBehind(desktopWindow(other), desktopWindow(owner)); // by which Openbox would crash
    other.show();
    EXPECT_TRUE(comesTrue(isKnown));
}

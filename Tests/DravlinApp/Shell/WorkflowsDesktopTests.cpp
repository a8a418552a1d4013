#include "Documents/WorkflowStore.h"
#include "DravlinApp/Shell/RunningDravlin.h"
#include "DravlinApp/Viewer.h"
#include "Pasteboard/Pasteboard.h"
#include "Workflows/WorkflowRecipeCodec.h"

namespace {

// Workflows from their recipe to what they do, by keys alone.
class WorkflowsDesktopTests : public RunningDravlin {
protected:
    static void typeLines(const QStringList& lines)
    {
        for (const QString& line : lines) {
            type(line);
            press(u"Return"_s);
        }
    }

    // The launcher or the other program may come to the front for a moment between two questions.
    void allowNextAction()
    {
        const QList<QByteArray> others{{}, m_panel, QByteArray::number(m_field.winId()), m_lastQuestion};
        QByteArray question;
        ASSERT_TRUE(comesTrue([&] {
            question = activeWindow();
            return !others.contains(question);
        }));
        m_lastQuestion = question;
        readQuestion();
        press(u"Return"_s);
    }

    static bool clipboardHolds(const QByteArray& text)
    {
        try {
            return Pasteboard::general()->contents()->data(0, u"public.utf8-plain-text"_s, 1'000) == text;
        } catch (const Error<DesktopError>&) { // it is changing hands
            return false;
        }
    }

    void runFromLauncher(const QString& recipe)
    {
        WorkflowStore::applicationSupport()->save(WorkflowRecipeCodec::parse(u"errands"_s, u"Errands"_s, recipe));
        start();
        press(u"alt+space"_s);
        ASSERT_TRUE(opens());
        m_panel = activeWindow();
        type(u"errands"_s);
        press(u"Return"_s);
    }

    void runWhatAsksLater(const QString& rest) // which leaves time to go elsewhere, also on a busy machine
    {
        runFromLauncher(u"copy: started\nwait: 3000\n"_s + rest);
        ASSERT_TRUE(comesTrue([] { return clipboardHolds("started"); }));
    }

    static QByteArray questions()
    {
        return xdotool({u"search"_s, u"--onlyvisible"_s, u"--name"_s, u"^Allow Workflow Action"_s});
    }

    QByteArray m_lastQuestion;
};

}

TEST_F(WorkflowsDesktopTests, doEveryKindOfStep)
{
    const Viewer viewer;
    const QDir home = QDir::home();
    writeFile(home.filePath(u"notes/plan.txt"_s), "plan");
    writeFile(home.filePath(u".local/share/applications/another.program.desktop"_s),
        "[Desktop Entry]\nType=Application\nName=Another program\nExec="
            + QFile::encodeName(QCoreApplication::applicationFilePath()) + '\n');
    start();

    openDialogOf(u"cmd: manage workflows"_s);
    pressToLeaveWindow(u"Return"_s);
    type(u"Morning\t"_s);
    press(u"ctrl+a"_s);
    typeLines({u"copy: Good morning"_s, u"wait: 10"_s, u"launch: viewer.desktop"_s, u"reveal: ~/notes/plan.txt"_s,
        u"file: ~/notes/plan.txt"_s, u"open: https://docs.example/"_s,
        u"layout: another.program | window.left-half"_s});
    pressToLeaveWindow(u"ctrl+Return"_s);
    press(u"Escape"_s);
    ASSERT_TRUE(givesWay());

    openDialogOf(u"morning"_s);
    for (int question = 0; question < 3; ++question)
        allowNextAction();
    EXPECT_TRUE(comesTrue([&] { return m_field.frameGeometry().topLeft() == QPoint() && m_field.width() < 700; }));
    EXPECT_TRUE(clipboardHolds("Good morning"));
    const auto opened = [&] {
        QFile notes(home.filePath(u"opened"_s));
        QList<QByteArray> lines =
            notes.open(QFile::ReadOnly) ? notes.readAll().trimmed().split('\n') : QList<QByteArray>();
        std::ranges::sort(lines);
        return lines;
    };
    const QByteArray notes = "opened " + QFile::encodeName(home.filePath(u"notes"_s));
    const QList<QByteArray> expected{"opened ", notes, notes + "/plan.txt", "opened https://docs.example/"};
    EXPECT_TRUE(comesTrue([&] { return opened() == expected; })) << opened().join('\n').toStdString();
}

TEST_F(WorkflowsDesktopTests, giveWayWhenTheyAreCancelled)
{
    const auto store = WorkflowStore::applicationSupport();
    store->save(WorkflowRecipeCodec::parse(u"nap"_s, u"Long nap"_s, u"copy: asleep\nwait: 30000\ncopy: late"_s));
    store->save(WorkflowRecipeCodec::parse(u"wake"_s, u"Wake up"_s, u"copy: awake"_s));
    start();
    press(u"alt+space"_s);
    ASSERT_TRUE(opens());
    const auto run = [](const QString& typed) {
        press(u"ctrl+a"_s);
        type(typed);
        press(u"Return"_s);
    };
    run(u"long nap"_s);
    ASSERT_TRUE(comesTrue([] { return clipboardHolds("asleep"); }));
    run(u"cancel running"_s);
    run(u"wake up"_s);
    EXPECT_TRUE(comesTrue([] {
        press(u"Return"_s); // refused for as long as the other one is ending
        return clipboardHolds("awake");
    }));
    run(u"long nap"_s);
    EXPECT_TRUE(comesTrue([] { return clipboardHolds("asleep"); })); // and Dravlin quits all the same
}

TEST_F(WorkflowsDesktopTests, uncoverAProgramAsSoonAsItHasTheKeyboard)
{
    const Viewer viewer;
    runFromLauncher(u"launch: viewer.desktop\ncopy: launched\nwait: 30000"_s);
    ASSERT_TRUE(comesTrue([] { return clipboardHolds("launched"); }));
    xdotool({u"windowactivate"_s, u"--sync"_s, QString::number(m_field.winId())});
    EXPECT_TRUE(givesWay());
}

TEST_F(WorkflowsDesktopTests, leaveTheLauncherWithTheirLastQuestion)
{
    const Viewer viewer;
    runFromLauncher(u"open: https://one.example/\nwait: 700\nopen: https://two.example/\nwait: 30000"_s);
    allowNextAction();
    allowNextAction(); // though it comes late: the launcher has kept the keyboard for it
    EXPECT_TRUE(givesWay());
}

TEST_F(WorkflowsDesktopTests, askWhoeverRunsThemFromTheirList)
{
    const QString recipe = u"open: https://one.example/"_s;
    WorkflowStore::applicationSupport()->save(WorkflowRecipeCodec::parse(u"errands"_s, u"Errands"_s, recipe));
    start();
    for (int run = 0; run < 4; ++run) { // the other program often has the keyboard before the question comes
        openDialogOf(u"cmd: manage workflows"_s);
        pressToLeaveWindow(u"Return"_s);
        EXPECT_EQ(activeWindow(), questions()) << "it takes the next Return, and not the other program";
        press(u"Escape"_s);
        ASSERT_TRUE(givesWay());
    }
}

TEST_F(WorkflowsDesktopTests, takeNoKeyFromWhoeverHasGoneOnInTheLauncher)
{
    runWhatAsksLater(u"layout: no.body | window.center"_s);
    press(u"ctrl+a"_s);
    type(u"6*"_s);
    ASSERT_TRUE(comesTrue([] { return !questions().isEmpty(); }));
    type(u"7"_s);
    press(u"Return"_s);
    EXPECT_TRUE(fieldHolds(u"42"_s));
}

TEST_F(WorkflowsDesktopTests, askNobodyWhoTypesElsewhere)
{
    runWhatAsksLater(u"layout: no.body | window.center"_s);
    press(u"Escape"_s);
    ASSERT_TRUE(comesTrue([&] { return activeTitle() == "Another program"; }));
    ASSERT_TRUE(comesTrue([&] { return !questions().isEmpty() && activeWindow() != questions(); }));
    type(u"a b"_s);
    press(u"Return"_s);
    EXPECT_TRUE(fieldHolds(u"a b"_s));
    const QByteArray question = questions();
    EXPECT_FALSE(question.isEmpty());

    for (int visit = 0; visit < 2; ++visit) {
        press(u"alt+space"_s); // brings the keyboard to it, also when the user has left it again
        ASSERT_TRUE(comesTrue([&] { return activeWindow() == question; }));
        if (visit == 0)
            xdotool({u"windowactivate"_s, u"--sync"_s, QString::number(m_field.winId())});
    }
    press(u"Escape"_s);
    EXPECT_TRUE(givesWay());
}

TEST_F(WorkflowsDesktopTests, takeNoKeyFromWhoeverHasGoneOnSinceTheirAnswer)
{
    const Viewer viewer;
    runFromLauncher(u"open: https://one.example/\nwait: 700\nopen: https://two.example/"_s);
    allowNextAction();
    ASSERT_TRUE(comesTrue([this] { return activeWindow() == m_panel; })); // nobody goes on sooner
    xdotool({u"windowactivate"_s, u"--sync"_s, QString::number(m_field.winId())});
    ASSERT_TRUE(comesTrue([this] { return !questions().isEmpty() && questions() != m_lastQuestion; }));
    type(u"a b"_s);
    EXPECT_TRUE(fieldHolds(u"a b"_s));
}

TEST_F(WorkflowsDesktopTests, areListedInAWindowOfTheirOwn)
{
    start();
    openDialogOf(u"cmd: manage workflows"_s);
    press(u"alt+space"_s);
    ASSERT_TRUE(opens());
    press(u"Escape"_s);
    EXPECT_TRUE(comesTrue([] { return activeTitle() == "Workflows"; })) << "it stays when the launcher hides";

    xdotool({u"windowactivate"_s, u"--sync"_s, QString::number(m_field.winId())});
    press(u"alt+space"_s);
    EXPECT_TRUE(opens()) << "a search that is typed at once would choose a workflow, and run it";
}

TEST_F(WorkflowsDesktopTests, areListedOnceASyncHasBroughtThem)
{
    start();
    WorkflowStore::applicationSupport()->save(
        WorkflowRecipeCodec::parse(u"new"_s, u"Salutation"_s, u"copy: Dear all,"_s));
    press(u"alt+space"_s);
    ASSERT_TRUE(opens());
    type(u"salutation"_s);
    EXPECT_TRUE(comesTrue([] {
        press(u"Return"_s); // does nothing until the row has come
        return clipboardHolds("Dear all,");
    }));
}

#include "DravlinApp/Viewer.h"
#include "DravlinApp/Workflow/WorkflowTesting.h"
#include "Panel/LauncherPanelController.h"
#include "Support/Programs.h"
#include "Workflow/SystemWorkflowConfirmationProvider.h"

using WorkflowRunTests = WorkflowTesting;

TEST_F(WorkflowRunTests, tellHowTheyEnded)
{
    save(u"short"_s, u"wait: 0\nwait: 1\nwait: 2"_s);
    save(u"homeless"_s, u"reveal: ~/nowhere\nwait: 1"_s);
    store->save({.id = u"foreign"_s, .name = u"Foreign"_s, .steps = {{u"a"_s, u"shell.exec"_s, {}}}});
    const std::pair<QString, QString> cases[] = {
        {u"run.short"_s, u"Workflow completed — 3 steps"_s},
        {u"run.homeless"_s,
            u"Workflow failed safely. No further steps were run. It ended at: Show File in File Manager ~/nowhere. The file or folder doesn’t exist."_s},
        {u"run.foreign"_s, u"Workflow contains an action Dravlin does not allow."_s},
        {u"run.gone"_s, u"Workflow no longer exists."_s},
        {u"run."_s, u"Workflow command is invalid."_s},
        {u"cancel"_s, u"No workflow is currently running."_s},
    };
    for (const auto& [command, status] : cases) {
        launcher.model().refresh();
        run(u"workflow."_s + command);
        EXPECT_TRUE(launcher.says(status)) << command.toStdString();
    }
}

TEST_F(WorkflowRunTests, tellWhoeverOpensTheLauncherNext)
{
    save(u"homeless"_s, u"reveal: ~/nowhere"_s);
    LauncherPanelController panel(launcher.services());
    const auto says = [&](const QString& ending) {
        return panel.model().statusMessage().value_or(QString()).startsWith(ending);
    };
    performCommand(panel, CommandID{u"workflow.run.homeless"_s});
    const QString ending = u"Workflow failed safely. No further steps were run."_s;
    ASSERT_TRUE(QTest::qWaitFor([&] { return says(ending); }, 30'000));
    panel.show();
    EXPECT_TRUE(QTest::qWaitFor([&] { return says(ending); }, 30'000)); // no desktop shows notifications here
}

TEST_F(WorkflowRunTests, askBeforeAProtectedStep)
{
    save(u"web"_s, u"open: https://docs.example/secret"_s);
    run(u"workflow.run.web"_s);
    const OpenDialog question(u"Allow Workflow Action?"_s);
    EXPECT_EQ(question.text(),
        u"“web” wants to run Open URL.\nDestination: docs.example\n\n"
        "Dravlin will not run this action unless you choose Allow."_s);
    question.cancel();
    EXPECT_TRUE(launcher.says(u"Workflow cancelled before the protected action."_s));
}

// Else, whoever has gone on from starting the workflow would type into it.
TEST_F(WorkflowRunTests, takeTheKeyboardForAQuestionThatFollowsAnAnswerAtOnce)
{
    const ValidatedWorkflowPlan plan = WorkflowActionRegistry::firstParty().validate(WorkflowRecipeCodec::parse(
        u"web"_s, u"Web"_s, u"open: https://a.example\nopen: https://b.example\nopen: https://c.example\nwait: 1"_s));
    const Errand errand = launcher.errand();
    launcher.show();
    ASSERT_TRUE(errand.isOver());
    SystemWorkflowConfirmationProvider questions(plan, nullptr, errand);
    const auto takesKeyboard = [&](int step) {
        bool takesIt = false;
        QTimer::singleShot(0, [&] {
            const OpenDialog question(u"Allow Workflow Action?"_s);
            takesIt = !question.window().testAttribute(Qt::WA_ShowWithoutActivating);
            question.press(u"Allow"_s);
        });
        EXPECT_TRUE(whileEventsRun([&] { return questions.confirm(plan.steps[step], {}); }));
        return takesIt;
    };
    QTest::qWait(150);
    EXPECT_FALSE(takesKeyboard(0));
    EXPECT_TRUE(takesKeyboard(1));
    QTest::qWait(450);
    EXPECT_FALSE(takesKeyboard(2));
}

TEST_F(WorkflowRunTests, takeTurnsAndTakeTheirQuestionAlong)
{
    save(u"web"_s, u"open: https://docs.example\nwait: 1"_s);
    run(u"workflow.run.web"_s);
    const OpenDialog question(u"Allow Workflow Action?"_s);

    // From its row, and from the manager
    const QString refusal = u"A workflow is already running. Use Cancel Running Workflow first."_s;
    run(u"workflow.run.web"_s);
    EXPECT_EQ(launcher.model().statusMessage(), refusal);
    run(u"workflow.manage"_s);
    OpenDialog(u"Workflows"_s).press(u"Run"_s);
    EXPECT_TRUE(launcher.says(refusal));

    run(u"workflow.cancel"_s);
    EXPECT_EQ(launcher.model().statusMessage(), u"Workflow cancellation requested."_s);
    EXPECT_TRUE(launcher.says(u"Workflow cancelled."_s));
    EXPECT_TRUE(QTest::qWaitFor([&] { return !question.isOpen(); }, 30'000));
}

TEST_F(WorkflowRunTests, uncoverWhatTheyHaveOpened)
{
    using enum TestLauncher::State;
    const Viewer viewer;
    const auto start = [this](const QString& id, const QString& recipe) {
        save(id, recipe);
        launcher.show();
        launcher.model().type(id);
        run("workflow.run."_L1 + id);
    };
    start(u"nothing"_s, u"wait: 0"_s);
    ASSERT_TRUE(launcher.says(u"Workflow completed — 1 step"_s));
    EXPECT_EQ(launcher.state, open);

    start(u"web"_s, u"launch: viewer.desktop\nopen: https://docs.example"_s);
    const OpenDialog question(u"Allow Workflow Action?"_s);
    EXPECT_EQ(launcher.state, open) << "else the question would get no key";
    question.press(u"Allow"_s);
    ASSERT_TRUE(launcher.says(u"Workflow completed — 2 steps"_s));
    EXPECT_EQ(launcher.state, hidden);

    start(u"late"_s, u"wait: 300\nlaunch: viewer.desktop"_s);
    launcher.model().type(u"6*7"_s); // its user goes on there
    ASSERT_TRUE(launcher.says(u"Workflow completed — 2 steps"_s));
    EXPECT_EQ(launcher.state, open);
}

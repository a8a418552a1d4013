#include "DravlinApp/Workflow/WorkflowTesting.h"
#include "Look/Windows.h"
#include "Support/FullDisk.h"

namespace {

class WorkflowEditorTests : public WorkflowTesting {
protected:
    OpenDialog edit(const QString& name)
    {
        OpenDialog(u"Workflows"_s).press(u"Add / Edit"_s);
        const OpenDialog choice(u"Add or Edit Workflow"_s);
        EXPECT_EQ(choice.value(u"Workflow"_s), u"+ Create New Workflow"_s);
        choice.fill(u"Workflow"_s, name);
        choice.press(u"Continue"_s);
        return OpenDialog(u"Edit Workflow"_s);
    }

    static QString refusalOf(const OpenDialog& form) { return form.refusal(u"Workflow Not Saved"_s); }
};

}

TEST_F(WorkflowEditorTests, createsAWorkflowAndRunsIt)
{
    run(u"workflow.manage"_s);
    const OpenDialog empty(u"Workflows"_s);
    EXPECT_EQ(empty.buttons(), (QStringList{u"Create Workflow"_s, u"Done"_s}));
    EXPECT_FALSE(isOnTop(empty.window())) << "it would cover what is started meanwhile";
    empty.press(u"Create Workflow"_s);
    const OpenDialog form(u"New Workflow"_s);
    EXPECT_EQ(form.buttons(), (QStringList{u"Save"_s, u"Cancel"_s}));
    EXPECT_EQ(form.value(u"Steps"_s), u"copy: Hello from Dravlin"_s);
    EXPECT_EQ(refusalOf(form), u"A workflow name is required."_s);
    form.fill(u"Name"_s, u" Pause "_s);

    const std::pair<QString, QString> refusals[] = {
        {u"wait: 1\nlaunch: firefox"_s, u"Line 2 must contain a valid application ID such as firefox-esr.desktop."_s},
        {u"layout: a"_s,
            u"Line 1 must use: layout: application.id | window.left-half (or another built-in layout ID)."_s},
        {u""_s, u"Add at least one workflow step."_s},
        {u"wait: 1\n"_s.repeated(17), u"A workflow has up to 16 steps."_s},
        {u"copy: "_s + QString(4097, u'a'), u"The text of a step is too long."_s},
    };
    for (const auto& [recipe, text] : refusals) {
        form.fill(u"Steps"_s, recipe);
        EXPECT_EQ(refusalOf(form), text);
        EXPECT_EQ(form.value(u"Steps"_s), recipe);
    }
    form.fill(u"Steps"_s, u"wait: 0"_s);
    EXPECT_EQ(withFullDisk(0, [&] { return refusalOf(form); }), u"The disk is full."_s);
    for (int number = 1; number <= WorkflowLimits::maximumStoredWorkflows; ++number)
        save(QString::number(number), u"wait: 1"_s);
    EXPECT_EQ(refusalOf(form), u"There are too many workflows: up to 50 are allowed."_s);
    for (const WorkflowDefinitionV1& workflow : store->list())
        store->remove(workflow.id);
    form.press(u"Save"_s);

    const OpenDialog list(u"Workflows"_s);
    EXPECT_EQ(list.value(u"Workflow"_s), u"Pause — 1 step"_s);
    EXPECT_TRUE(QRegularExpression(u"^wf\\.[-0-9a-f]{36}$"_s).match(store->list().value(0).id).hasMatch());
    list.press(u"Run"_s);
    EXPECT_EQ(launcher.model().statusMessage(), u"Workflow started"_s);
    EXPECT_TRUE(launcher.says(u"Workflow completed — 1 step"_s));
    EXPECT_EQ(OpenDialog::titles(), QStringList());
}

TEST_F(WorkflowEditorTests, savesTheSampleAsItIs)
{
    run(u"workflow.manage"_s);
    OpenDialog(u"Workflows"_s).press(u"Create Workflow"_s);
    const OpenDialog form(u"New Workflow"_s);
    form.fill(u"Name"_s, u"Greeting"_s);
    form.press(u"Save"_s);
    EXPECT_EQ(OpenDialog(u"Workflows"_s).value(u"Workflow"_s), u"Greeting — 1 step"_s);
}

TEST_F(WorkflowEditorTests, changesAndDeletesTheOneThatWasChosen)
{
    save(u"a"_s, u"wait: 1"_s);
    save(u"b"_s, u"wait: 2"_s);
    run(u"workflow.manage"_s);
    run(u"workflow.manage"_s); // only brings it to the front
    OpenDialog form = edit(u"b"_s);
    EXPECT_EQ(form.value(u"Steps"_s), u"wait: 2"_s);
    save(u"b"_s, u"wait: 3"_s); // a sync may do that
    form.fill(u"Name"_s, u"c"_s);
    form.press(u"Save"_s);
    form.cancel(); // the change goes on, and the list waits for it
    EXPECT_EQ(OpenDialog(u"Workflows"_s).value(u"Workflow"_s), u"c — 1 step"_s) << "Return would run another";

    form = edit(u"c"_s);
    EXPECT_EQ(form.value(u"Steps"_s), u"wait: 3"_s);
    EXPECT_EQ(store->workflow(u"b"_s)->name, u"c"_s);
    form.press(u"Delete"_s);
    OpenDialog(u"Delete Workflow?"_s).press(u"Cancel"_s);
    ASSERT_TRUE(QTest::qWaitFor([&] { return form.window().findChild<QLineEdit*>()->isEnabled(); }, 30'000));
    form.press(u"Delete"_s);
    const OpenDialog question(u"Delete Workflow?"_s);
    EXPECT_EQ(question.text(), u"“c” will be removed from this computer."_s);
    question.press(u"Delete"_s);

    const OpenDialog list(u"Workflows"_s);
    EXPECT_EQ(list.value(u"Workflow"_s), u"a — 1 step"_s);
    EXPECT_EQ(store->list().size(), 1);
    list.press(u"Done"_s);
    EXPECT_TRUE(launcher.says(u"Workflow manager closed"_s));
    EXPECT_EQ(OpenDialog::titles(), QStringList());
}

TEST_F(WorkflowEditorTests, neverOverwritesWhatNoRecipeCanShow)
{
    const WorkflowDefinitionV1 foreign{.id = u"foreign"_s,
        .name = u"Foreign"_s,
        .steps = {{u"a"_s, u"clipboard.copy-text"_s, {{u"text"_s, u"a\nopen: https://docs.example"_s}}}}};
    store->save(foreign);
    run(u"workflow.manage"_s);
    const OpenDialog form = edit(u"Foreign"_s);
    EXPECT_TRUE(form.text().startsWith("This workflow contains an unsupported action: clipboard.copy-text."_L1));
    EXPECT_EQ(form.buttons(), (QStringList{u"Cancel"_s, u"Delete"_s}));
    form.cancel();
    OpenDialog(u"Workflows"_s).cancel();
    EXPECT_EQ(store->workflow(u"foreign"_s), foreign);
}

#include "Actions/CommandTables.h"

#include "Base/Reason.h"
#include "Launcher/Unavailable.h"
#include "Look/FormerPlace.h"
#include "Workflow/SystemWorkflowActionRunner.h"
#include "Workflow/SystemWorkflowConfirmationProvider.h"
#include "Workflow/WorkflowEditorController.h"
#include "Workflows/WorkflowLauncherCommands.h"

#include <atomic>

using namespace Qt::StringLiterals;

namespace {

QString endingText(const std::exception& error)
{
    if (const auto* const ended = dynamic_cast<const Error<WorkflowExecutionError>*>(&error)) {
        switch (ended->kind) {
        case WorkflowExecutionError::confirmationDenied:
            return u"Workflow cancelled before the protected action."_s;
        case WorkflowExecutionError::timedOut:
            return u"Workflow stopped safely after a timeout."_s;
        case WorkflowExecutionError::cancelled:
            return u"Workflow cancelled."_s;
        }
    }
    const auto* const invalid = dynamic_cast<const Error<WorkflowValidationError>*>(&error);
    return invalid && invalid->kind == WorkflowValidationError::unknownAction
        ? u"Workflow contains an action Dravlin does not allow."_s
        : withReason(u"Workflow failed safely. No further steps were run."_s, error);
}

// Notes whether any step opens something.
class OpeningSteps final : public WorkflowActionRunning {
public:
    explicit OpeningSteps(std::atomic<bool>& haveOpened) : m_haveOpened(haveOpened) { }

    WorkflowActionResult run(const ValidatedWorkflowStep& step, std::stop_token stop) override
    {
        if (step.action.opensSomething())
            m_haveOpened = true; // its window may come before the step has ended
        return m_runner.run(step, stop);
    }

private:
    SystemWorkflowActionRunner m_runner;
    std::atomic<bool>& m_haveOpened;
};

// The one workflow that may run at a time.
class WorkflowRun : public QObject {
public:
    explicit WorkflowRun(LauncherContext& launcher) : m_launcher(launcher)
    {
        whenUserLeaves(*this, [this] {
            if (m_cancellation)
                uncover();
        });
    }

    bool start(const QString& workflowID)
    {
        const Errand errand = m_launcher.errand();
        if (m_cancellation) {
            errand.tell(u"A workflow is already running. Use Cancel Running Workflow first."_s);
            return false;
        }
        errand.announce(u"Preparing workflow…"_s);
        m_cancellation.emplace();
        m_errand = errand;
        m_hasOpened = std::make_shared<std::atomic<bool>>(false);
        const auto work = [workflowID, store = m_launcher.services().workflowStore, cancellation = *m_cancellation,
                              window = QPointer<QWidget>(&m_launcher.window()), errand,
                              hasOpened = m_hasOpened](std::stop_token quitting) mutable {
            const std::stop_callback passOn(quitting, [&] { cancellation.request_stop(); });
            return run(store->workflow(workflowID), window, errand, *hasOpened, cancellation.get_token());
        };
        m_task = Background::run(this, Background::Kind::longWait, work, std::bind_front(&WorkflowRun::report, this));
        return true;
    }

    void cancel()
    {
        if (m_cancellation)
            m_cancellation->request_stop();
        m_launcher.errand().tell(
            m_cancellation ? u"Workflow cancellation requested."_s : u"No workflow is currently running."_s);
    }

private:
    static QString run(const std::optional<WorkflowDefinitionV1>& workflow, const QPointer<QWidget>& window,
        const Errand& errand, std::atomic<bool>& hasOpened, std::stop_token stop)
    {
        if (!workflow)
            return u"Workflow no longer exists."_s;
        const ValidatedWorkflowPlan plan = WorkflowActionRegistry::firstParty().validate(*workflow);
        OpeningSteps runner(hasOpened);
        SystemWorkflowConfirmationProvider confirmation(plan, window, errand);
        const auto report = WorkflowExecutor(std::chrono::minutes(1)).execute(plan, runner, confirmation, stop);
        return u"Workflow completed — "_s + WorkflowLauncherCommands::stepCount(report.steps.size());
    }

    void report(std::future<QString> outcome)
    {
        m_cancellation.reset();
        try {
            const QString ending = outcome.get();
            uncover();
            m_launcher.model().refresh();
            m_errand->mention(ending);
        } catch (const std::exception& error) {
            qWarning("A workflow didn't complete: %s", qUtf8Printable(errorName(error)));
            m_errand->tell(endingText(error));
        }
    }

    // The launcher would lie over what the steps have opened. It hides once that has the keyboard, and otherwise with
    // the last question or at the end: the next step's question gets its keys only while the launcher has them.
    void uncover()
    {
        if (*m_hasOpened)
            m_errand->hide();
    }

    LauncherContext& m_launcher;
    std::optional<std::stop_source> m_cancellation; // of the run in progress
    std::optional<Errand> m_errand;
    std::shared_ptr<std::atomic<bool>> m_hasOpened;
    Background::Task m_task;
};

WorkflowRun& workflowRun(LauncherContext& launcher) { return launcher.kept<WorkflowRun>("workflow.run"_L1, launcher); }

void openWorkflowManager(LauncherContext& launcher, const CommandRequest&)
{
    const auto& store = launcher.services().workflowStore;
    if (!store)
        return launcher.errand().tell(Unavailable::workflows);
    launcher.prepareForDedicatedToolWindow();
    const auto run = [&launcher](const QString& workflowID) {
        launcher.model().refresh();
        if (workflowRun(launcher).start(workflowID))
            launcher.errand().mention(u"Workflow started"_s);
    };
    const auto closed = [&launcher] {
        launcher.model().refresh();
        launcher.errand().mention(u"Workflow manager closed"_s);
    };
    launcher.kept<WorkflowEditorController>("workflow.manage"_L1, store).manage(launcher.window(), {run, closed});
}

void runWorkflow(LauncherContext& launcher, const CommandRequest& request)
{
    const Errand errand = launcher.errand();
    const auto workflowID = WorkflowLauncherCommands::workflowID(request.command.id);
    if (!workflowID)
        return errand.tell(u"Workflow command is invalid."_s);
    if (!launcher.services().workflowStore)
        return errand.tell(Unavailable::workflows);
    workflowRun(launcher).start(*workflowID);
}

void cancelWorkflow(LauncherContext& launcher, const CommandRequest&) { workflowRun(launcher).cancel(); }

}

CommandTable workflowCommands()
{
    return {
        {"workflow.manage"_L1, openWorkflowManager, "Manage Workflows",
            "Create, edit, run, and delete local Dravlin workflows", "point.3.connected.trianglepath.dotted",
            "workflow, workflows, macro, macros, automation", "workflows, macros, workflow manager",
            {"open", "Manage"}},
        {"workflow.cancel"_L1, cancelWorkflow, "Cancel Running Workflow", "Cancel the active Dravlin workflow safely",
            "stop.circle", "workflow, macro, cancel, stop, automation", "stop workflow, cancel macro",
            {"cancel", "Cancel"}},
        {WorkflowLauncherCommands::runPrefix, runWorkflow},
    };
}

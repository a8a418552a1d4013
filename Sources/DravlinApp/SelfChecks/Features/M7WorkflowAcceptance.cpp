#include "SelfChecks/Modes.h"

#include "Background/Pause.h"
#include "Documents/WorkflowStore.h"
#include "SelfChecks/Fixtures.h"
#include "SelfChecks/Timing.h"
#include "Workflows/WorkflowExecutor.h"
#include "Workflows/WorkflowLauncherCommands.h"
#include "Workflows/WorkflowRecipeCodec.h"

using namespace Qt::StringLiterals;

namespace {

// Printed by their numbers, from 1.
enum class M7WorkflowAcceptanceError {
    storedWorkflow,
    unknownActionAccepted,
    denialIgnored,
    executedSteps,
    deletion,
    launcherCommand
};
using enum M7WorkflowAcceptanceError;

QString describe(const Error<M7WorkflowAcceptanceError>& error)
{
    return u"Error Domain=Dravlin.M7WorkflowAcceptance Code=%1"_s.arg(int(error.kind) + 1);
}

const QString recipe = u"wait: 1\n"
                       "copy: acceptance\n"
                       "launch: com.apple.finder\n"
                       "reveal: ~/Downloads\n"
                       "file: ~/Documents/example.txt\n"
                       "layout: com.apple.finder | window.left-half"_s;

const QStringList expectedActions = {u"workflow.wait"_s, u"clipboard.copy-text"_s, u"app.launch"_s, u"file.reveal"_s,
    u"file.open"_s, u"window.apply-builtin"_s};

// Notes the steps and does nothing to the desktop.
class Runner final : public WorkflowActionRunning {
public:
    WorkflowActionResult run(const ValidatedWorkflowStep& step, std::stop_token stop) override
    {
        actions.append(step.action.id);
        if (step.action.id != WorkflowActions::wait)
            return {step.action.id == WorkflowActions::copyText ? u"copy-validated"_s : u"accepted"_s};
        const int milliseconds = std::clamp(step.step.arguments.value(u"milliseconds"_s).toInt(), 0, 50);
        if (!pause(std::chrono::milliseconds(milliseconds), stop))
            throw Error(WorkflowExecutionError::cancelled);
        return {u"waited"_s};
    }

    QStringList actions;
};

class Allow final : public WorkflowConfirmationProviding {
public:
    bool confirm(const ValidatedWorkflowStep&, std::stop_token) override { return true; }
};

ValidatedWorkflowPlan planOf(const WorkflowDefinitionV1& workflow)
{
    return WorkflowActionRegistry::firstParty().validate(workflow);
}

void checkCommand(const WorkflowDefinitionV1& workflow)
{
    const CommandDescriptor command = WorkflowLauncherCommands::descriptor(workflow);
    require(WorkflowLauncherCommands::workflowID(command.id) == workflow.id, launcherCommand);
    require(!command.actions.isEmpty() && command.actions.first().id == "run"_L1, launcherCommand);
}

void checkRefusals(const WorkflowExecutor& executor)
{
    const WorkflowDefinitionV1 unknown{.id = u"wf.unknown"_s,
        .name = u"Unknown"_s,
        .steps = {{u"bad"_s, u"shell.exec"_s, {{u"command"_s, u"echo forbidden"_s}}}}};
    require(isRefused(WorkflowValidationError::unknownAction, [&] { planOf(unknown); }), unknownActionAccepted);

    const WorkflowDefinitionV1 guarded{.id = u"wf.confirm"_s,
        .name = u"Confirmation"_s,
        .steps = {{u"open"_s, u"app.open-url"_s, {{u"url"_s, u"https://example.com"_s}}}}};
    const ValidatedWorkflowPlan plan = planOf(guarded);
    Runner runner;
    DenyWorkflowConfirmation deny;
    const auto execute = [&] { executor.execute(plan, runner, deny); };
    require(isRefused(WorkflowExecutionError::confirmationDenied, execute), denialIgnored);
}

QString run()
{
    const FixtureFolder folder = FixtureFolder::temporary(u"Dravlin-M7-005-"_s);
    const QString file = folder.pathOf(u"workflows-v1.json"_s);
    const WorkflowDefinitionV1 workflow =
        WorkflowRecipeCodec::parse(u"wf.acceptance"_s, u"Acceptance Workflow"_s, recipe);
    checkCommand(workflow);

    WorkflowStore(file).save(workflow);
    WorkflowStore reopened(file);
    require(reopened.workflow(workflow.id) == workflow, storedWorkflow);

    const WorkflowExecutor executor(std::chrono::minutes(1));
    checkRefusals(executor);
    const ValidatedWorkflowPlan plan = planOf(workflow);
    Runner runner;
    Allow allow;
    WorkflowExecutionReport report;
    const double duration = millisecondsOf([&] { report = executor.execute(plan, runner, allow); });
    require(report.steps.size() == 6 && runner.actions == expectedActions, executedSteps);

    reopened.remove(workflow.id);
    require(reopened.list().isEmpty(), deletion);
    return u"recipe + launcher command + versioned store + deny-by-default registry + bounded app/file/window actions "
           "+ explicit confirmation + bounded executor PASS; run %1 ms."_s.arg(threeDecimals(duration));
}

}

const SelfCheckMode m7WorkflowAcceptance{
    "M7 workflow UI/execution smoke"_L1, run, FailureEnding::described<M7WorkflowAcceptanceError>};

#include "Workflows/WorkflowExecutor.h"

#include "Background/Pause.h"
#include "Support/Testing.h"
#include "Workflows/WorkflowRecipeCodec.h"

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

namespace {

enum class RunnerError { broken };

// Takes its time for each step, and notes those that it began and those that it was allowed to finish.
class RecordingRunner final : public WorkflowActionRunning {
public:
    WorkflowActionResult run(const ValidatedWorkflowStep& step, std::stop_token stop) override
    {
        begun.append(step.step.id);
        if (step.step.arguments.value(u"text"_s) == u"broken"_s)
            throw Error(RunnerError::broken);
        if (!pause(duration, stop))
            throw Error(WorkflowExecutionError::cancelled);
        finished.append(step.step.id);
        whenFinished();
        return {u"did "_s + step.action.title};
    }

    std::chrono::milliseconds duration = 0ms;
    QStringList begun, finished;
    std::function<void()> whenFinished = [] {};
};

class Answer final : public WorkflowConfirmationProviding {
public:
    explicit Answer(std::function<bool(std::stop_token)> answer) : m_answer(std::move(answer)) { }

    bool confirm(const ValidatedWorkflowStep& step, std::stop_token stop) override
    {
        asked.append(step.step.id);
        return m_answer(stop);
    }

    QStringList asked;

private:
    const std::function<bool(std::stop_token)> m_answer;
};

ValidatedWorkflowPlan planOf(const QString& recipe)
{
    return WorkflowActionRegistry::firstParty().validate(WorkflowRecipeCodec::parse(u"id"_s, u"Name"_s, recipe));
}

// How the run ended: its steps, or its error.
QString outcomeOf(const WorkflowExecutor& executor, const ValidatedWorkflowPlan& plan, WorkflowActionRunning& runner,
    WorkflowConfirmationProviding& confirmation, std::stop_token stop = {})
{
    try {
        QStringList summaries;
        for (const auto& step : executor.execute(plan, runner, confirmation, stop).steps)
            summaries.append(step.stepID + u' ' + step.actionID + u' ' + step.summary);
        return summaries.join(u'\n');
    } catch (const AnyError& error) {
        return error.name();
    }
}

const QString protectedRecipe = u"copy: a\nopen: https://docs.example\ncopy: b"_s;

}

TEST(WorkflowExecutorTests, asksOnceBeforeAProtectedStep)
{
    const WorkflowExecutor executor(1min);
    RecordingRunner runner;
    Answer yes([](auto) { return true; });
    EXPECT_EQ(outcomeOf(executor, planOf(protectedRecipe), runner, yes),
        u"step-1 clipboard.copy-text did Copy Text\nstep-2 app.open-url did Open URL\n"
        "step-3 clipboard.copy-text did Copy Text"_s);
    EXPECT_EQ(yes.asked, QStringList{u"step-2"_s});

    RecordingRunner stopped;
    DenyWorkflowConfirmation no;
    EXPECT_EQ(outcomeOf(executor, planOf(protectedRecipe), stopped, no), u"confirmationDenied(stepID: \"step-2\")"_s);
    EXPECT_EQ(stopped.begun, QStringList{u"step-1"_s});
    EXPECT_EQ(outcomeOf(executor, planOf(u"copy: a\ncopy: broken\ncopy: c"_s), stopped, no), u"broken"_s);
    EXPECT_EQ(stopped.finished, (QStringList{u"step-1"_s, u"step-1"_s}));
}

// The user may still press "Allow" when the run has been called off, or its time is up.
TEST(WorkflowExecutorTests, doesNothingMoreOnceItIsStopped)
{
    RecordingRunner runner;
    std::stop_source cancellation;
    Answer tooLate([&](auto) { return cancellation.request_stop(); });
    EXPECT_EQ(outcomeOf(WorkflowExecutor(1min), planOf(protectedRecipe), runner, tooLate, cancellation.get_token()),
        u"cancelled"_s);
    Answer slow([](std::stop_token stop) { return !pause(1min, stop); });
    EXPECT_EQ(
        outcomeOf(WorkflowExecutor(0ms), planOf(protectedRecipe), runner, slow), u"timedOut(stepID: \"workflow\")"_s);
    EXPECT_EQ(runner.begun, (QStringList{u"step-1"_s, u"step-1"_s}));

    std::stop_source duringFirstStep;
    runner.whenFinished = [&] { duringFirstStep.request_stop(); };
    const ValidatedWorkflowPlan unasked = planOf(u"copy: a\ncopy: b"_s);
    EXPECT_EQ(outcomeOf(WorkflowExecutor(1min), unasked, runner, tooLate, duringFirstStep.get_token()), u"cancelled"_s);
    EXPECT_EQ(runner.begun.size(), 3);
}

TEST(WorkflowExecutorTests, holdsEachStepAndTheRunToTheirTime)
{
    DenyWorkflowConfirmation nobody;
    ValidatedWorkflowPlan plan = planOf(u"copy: a\ncopy: b"_s);
    plan.steps[1].action.timeoutMilliseconds = 20;
    RecordingRunner runner;
    runner.duration = 400ms;
    EXPECT_EQ(outcomeOf(WorkflowExecutor(1min), plan, runner, nobody), u"timedOut(stepID: \"step-2\")"_s);
    EXPECT_EQ(runner.finished, QStringList{u"step-1"_s});

    runner.duration = 700ms;
    EXPECT_EQ(outcomeOf(WorkflowExecutor(1s), planOf(u"copy: a\ncopy: b\ncopy: c"_s), runner, nobody),
        u"timedOut(stepID: \"workflow\")"_s);

    // The longest wait needs all of its time, and then some to say so.
    plan = planOf(u"wait: 20"_s);
    plan.steps[0].action.timeoutMilliseconds = 20;
    runner.duration = 20ms;
    EXPECT_EQ(outcomeOf(WorkflowExecutor(1min), plan, runner, nobody), u"step-1 workflow.wait did Wait"_s);

    EXPECT_EQ(WorkflowExecutor(0ms).maximumTotal(), 1s);
    EXPECT_EQ(WorkflowExecutor(500s).maximumTotal(), 120s);
}

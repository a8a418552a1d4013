#include "Workflows/WorkflowExecutor.h"

#include "Background/Pause.h"

#include <atomic>
#include <thread>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;
using enum WorkflowExecutionError;

namespace {

// Whichever ends first decides, the work or its time. Work whose time is up is stopped, and waited for.
template <typename Work>
auto withTimeout(std::chrono::milliseconds limit, const QString& stepID, const std::stop_token& stop, Work work)
{
    std::atomic_flag isDecided;
    std::stop_source interest;
    const std::stop_callback passOn(stop, [&] { interest.request_stop(); });
    const std::jthread alarm([&](const std::stop_token& isOver) {
        if (pause(limit, isOver) && !isDecided.test_and_set())
            interest.request_stop();
    });
    try {
        auto result = work(interest.get_token());
        if (!isDecided.test_and_set())
            return result;
    } catch (...) {
        if (!isDecided.test_and_set())
            throw;
    }
    throw Error(timedOut, {{"stepID"_L1, stepID}});
}

void endIfStopped(const std::stop_token& stop)
{
    if (stop.stop_requested())
        throw Error(cancelled);
}

std::chrono::milliseconds limitOf(const WorkflowActionDescriptor& action)
{
    // The longest wait takes all of its time, and must not race its alarm.
    const auto leeway = action.id == WorkflowActions::wait ? 1s : 0s;
    return std::chrono::milliseconds(action.timeoutMilliseconds) + leeway;
}

}

WorkflowExecutor::WorkflowExecutor(std::chrono::milliseconds maximumTotal)
    : m_maximumTotal(std::clamp<std::chrono::milliseconds>(maximumTotal, 1s, 120s))
{
}

WorkflowExecutionReport WorkflowExecutor::execute(const ValidatedWorkflowPlan& plan, WorkflowActionRunning& runner,
    WorkflowConfirmationProviding& confirmation, std::stop_token stop) const
{
    return withTimeout(m_maximumTotal, u"workflow"_s, stop, [&](const std::stop_token& runStop) {
        WorkflowExecutionReport report{plan.workflow.id, {}};
        for (const ValidatedWorkflowStep& each : plan.steps) {
            const QString& id = each.step.id;
            endIfStopped(runStop);
            if (each.action.confirmation != WorkflowConfirmationRequirement::none) {
                const bool isAllowed = confirmation.confirm(each, runStop);
                endIfStopped(runStop); // a run that was called off meanwhile does nothing more, allowed or not
                if (!isAllowed)
                    throw Error(confirmationDenied, {{"stepID"_L1, id}});
            }
            const auto run = [&](const std::stop_token& stepStop) { return runner.run(each, stepStop); };
            report.steps.append({id, each.action.id, withTimeout(limitOf(each.action), id, runStop, run).summary});
        }
        return report;
    });
}

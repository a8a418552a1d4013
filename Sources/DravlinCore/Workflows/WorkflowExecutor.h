#pragma once

#include "Workflows/WorkflowActionRegistry.h"

#include <chrono>
#include <stop_token>

struct WorkflowActionResult {
    QString summary; // what was done: "Text copied"

    bool operator==(const WorkflowActionResult&) const = default;
};

// Does what the steps say. Calls come from a background thread. They end soon after a stop, by returning or throwing.
class WorkflowActionRunning {
public:
    virtual ~WorkflowActionRunning() = default;
    virtual WorkflowActionResult run(const ValidatedWorkflowStep& step, std::stop_token stop) = 0;
};

// Asks whether a step may run that needs it. Calls come from a background thread. After a stop the answer is dropped.
class WorkflowConfirmationProviding {
public:
    virtual ~WorkflowConfirmationProviding() = default;
    virtual bool confirm(const ValidatedWorkflowStep& step, std::stop_token stop) = 0;
};

// For runs that nobody watches.
class DenyWorkflowConfirmation final : public WorkflowConfirmationProviding {
public:
    bool confirm(const ValidatedWorkflowStep&, std::stop_token) override { return false; }
};

struct WorkflowExecutionStepReport {
    QString stepID;
    QString actionID;
    QString summary;

    bool operator==(const WorkflowExecutionStepReport&) const = default;
};

struct WorkflowExecutionReport {
    QString workflowID;
    QList<WorkflowExecutionStepReport> steps;

    bool operator==(const WorkflowExecutionReport&) const = default;
};

enum class WorkflowExecutionError {
    confirmationDenied, // carries the step's identifier
    timedOut, // carries the step's identifier, or "workflow" when the time for the whole run is up
    cancelled // also what a runner throws that was stopped
};

// Runs one step after another. The first that fails ends the run; what was done before stays done.
class WorkflowExecutor {
public:
    explicit WorkflowExecutor(std::chrono::milliseconds maximumTotal); // held between 1 and 120 seconds

    std::chrono::milliseconds maximumTotal() const { return m_maximumTotal; }
    // Blocks. Throws WorkflowExecutionError or whatever the runner throws, and only when the action has ended.
    WorkflowExecutionReport execute(const ValidatedWorkflowPlan& plan, WorkflowActionRunning& runner,
        WorkflowConfirmationProviding& confirmation, std::stop_token stop = {}) const;

private:
    std::chrono::milliseconds m_maximumTotal;
};

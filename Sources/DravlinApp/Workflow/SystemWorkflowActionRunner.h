#pragma once

#include "Workflows/WorkflowExecutor.h"

enum class WorkflowActionError {
    invalidWait,
    pasteboardWriteFailed,
    invalidURL,
    openURLFailed,
    invalidApplicationIdentifier,
    applicationLaunchFailed,
    invalidFilePath, // nothing in the home folder
    fileUnavailable, // no document: a program, a device, or what can't be read
    fileOpenFailed,
    windowTargetUnavailable,
    windowLayoutFailed,
    unsupportedAction
};

// Does on the desktop what the steps of a workflow say. It trusts no argument: the workflow's file may have been
// edited.
class SystemWorkflowActionRunner final : public WorkflowActionRunning {
public:
    // Throws WorkflowActionError, with a sentence that names the step; a wait that is stopped throws
    // WorkflowExecutionError::cancelled.
    WorkflowActionResult run(const ValidatedWorkflowStep& step, std::stop_token stop) override;
};

#pragma once

#include "Launcher/Errand.h"
#include "Workflows/WorkflowExecutor.h"

#include <QDeadlineTimer>
#include <QPointer>
#include <QWidget>

// Asks the user whether a step of the workflow may run. The question closes when the run is stopped.
class SystemWorkflowConfirmationProvider final : public WorkflowConfirmationProviding {
public:
    // The owner is for the main thread alone, and may be hidden. Once the user has gone on from starting the workflow,
    // their keys are meant for something else, and no question takes them but one that follows the start or their last
    // answer at once.
    SystemWorkflowConfirmationProvider(
        const ValidatedWorkflowPlan& plan, const QPointer<QWidget>& owner, const Errand& started);

    bool confirm(const ValidatedWorkflowStep& step, std::stop_token stop) override;

private:
    const QString m_workflowName;
    const QPointer<QWidget> m_owner;
    const Errand m_started;
    qsizetype m_questionsLeft;
    QDeadlineTimer m_awaitsNext{100}; // until then, whoever has just begun or answered is still about the workflow
};

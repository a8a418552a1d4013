#pragma once

#include "Look/Form.h"
#include "Workflows/WorkflowDefinition.h"

// A workflow as its name and its recipe. It checks what was entered and stores nothing.
namespace WorkflowForm {

// The form stays until the reply accepts.
struct Actions {
    std::function<void(const WorkflowDefinitionV1&, const Form::Reply&)> save;
    std::function<void(const Form::Reply&)> remove; // the user has confirmed it; a new workflow has none
    std::function<void()> cancelled;
};

inline const QString refusalTitle = QStringLiteral("Workflow Not Saved");

// With an identifier of its own and a sample step.
WorkflowDefinitionV1 newWorkflow();
// One that no recipe can express keeps its steps: it can only be deleted.
Form* open(QWidget* owner, const WorkflowDefinitionV1& workflow, const Actions& actions);

}

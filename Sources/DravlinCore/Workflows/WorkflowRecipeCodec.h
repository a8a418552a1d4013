#pragma once

#include "Workflows/WorkflowDefinition.h"

enum class WorkflowRecipeError { // those about a line carry its number; empty lines don't count
    invalidLine,
    invalidWait,
    invalidURL,
    invalidApplicationIdentifier,
    invalidPath,
    invalidWindowLayout,
    unsupportedAction, // carries its identifier
    emptyRecipe,
    recipeTooLarge
};

// A workflow as its user writes it, one step on each line: "copy: Hello".
namespace WorkflowRecipeCodec {

// Both throw WorkflowRecipeError and WorkflowValidationError.
WorkflowDefinitionV1 parse(const QString& id, const QString& name, const QString& recipe);
// Refuses what would not read back as the same steps, since saving the recipe would then change the workflow.
QString render(const WorkflowDefinitionV1& definition);

}

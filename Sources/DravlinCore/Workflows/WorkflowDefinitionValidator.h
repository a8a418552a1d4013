#pragma once

#include "Workflows/WorkflowDefinition.h"

// Bytes are those of UTF-8.
namespace WorkflowLimits {

inline constexpr qsizetype maximumSteps = 16;
inline constexpr qsizetype maximumArgumentsPerStep = 16;
inline constexpr qsizetype maximumIdentifierBytes = 96;
inline constexpr qsizetype maximumNameBytes = 256;
inline constexpr qsizetype maximumArgumentKeyBytes = 64;
inline constexpr qsizetype maximumArgumentValueBytes = 4096;
inline constexpr qsizetype maximumPayloadBytes = 32'768; // of all texts of a workflow, and of a recipe
inline constexpr qsizetype maximumStoredWorkflows = 50;
inline constexpr qsizetype maximumStoreBytes = 262'144;

}

enum class WorkflowValidationError {
    unsupportedSchema, // carries the version
    unknownAction, // carries its identifier
    missingArgument, // this and the next two carry the action's identifier and the argument's key
    unexpectedArgument,
    invalidArgumentValue,
    invalidWorkflowID,
    invalidName,
    tooManySteps, // or none
    duplicateStepID,
    invalidStepID,
    invalidActionID,
    tooManyArguments,
    invalidArgumentKey,
    argumentValueTooLarge,
    payloadTooLarge
};

namespace WorkflowDefinitionValidator {

// The shape and the sizes, whatever the actions are. Throws the first rule that is broken.
void validateStructure(const WorkflowDefinitionV1& definition);

}

#include "Workflows/WorkflowDefinitionValidator.h"

#include "Text/Identifier.h"

#include <QSet>

using namespace WorkflowLimits;
using enum WorkflowValidationError;

namespace {

qsizetype bytesOf(const QString& text) { return text.toUtf8().size(); }

bool isValidIdentifier(const QString& text)
{
    return isIdentifier(text, maximumIdentifierBytes) && text.front().isLetterOrNumber();
}

qsizetype payloadOf(const WorkflowStepV1& step)
{
    require(isValidIdentifier(step.actionID), invalidActionID);
    require(step.arguments.size() <= maximumArgumentsPerStep, tooManyArguments);
    qsizetype bytes = bytesOf(step.id) + bytesOf(step.actionID);
    for (auto argument = step.arguments.begin(); argument != step.arguments.end(); ++argument) {
        const qsizetype keyBytes = bytesOf(argument.key()), valueBytes = bytesOf(argument.value());
        require(keyBytes > 0 && keyBytes <= maximumArgumentKeyBytes, invalidArgumentKey);
        require(valueBytes <= maximumArgumentValueBytes, argumentValueTooLarge);
        bytes += keyBytes + valueBytes;
    }
    return bytes;
}

}

void WorkflowDefinitionValidator::validateStructure(const WorkflowDefinitionV1& definition)
{
    require(definition.schemaVersion == WorkflowDefinitionV1::currentSchemaVersion, unsupportedSchema,
        {definition.schemaVersion});
    require(isValidIdentifier(definition.id), invalidWorkflowID);
    require(!definition.name.trimmed().isEmpty() && bytesOf(definition.name) <= maximumNameBytes, invalidName);
    require(!definition.steps.isEmpty() && definition.steps.size() <= maximumSteps, tooManySteps);

    qsizetype payload = bytesOf(definition.id) + bytesOf(definition.name);
    QSet<QString> seen;
    for (const WorkflowStepV1& step : definition.steps) {
        require(isValidIdentifier(step.id), invalidStepID);
        require(!seen.contains(step.id), duplicateStepID);
        seen.insert(step.id);
        payload += payloadOf(step);
        require(payload <= maximumPayloadBytes, payloadTooLarge);
    }
}

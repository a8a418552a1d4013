#pragma once

#include "Commands/CommandDescriptor.h"
#include "Workflows/WorkflowDefinition.h"

// Every stored workflow is a command of its own.
namespace WorkflowLauncherCommands {

inline constexpr QLatin1StringView runPrefix("workflow.run.");

CommandDescriptor descriptor(const WorkflowDefinitionV1& workflow);
// Nothing for any other command.
std::optional<QString> workflowID(const CommandID& command);
// "1 step", "3 steps"
QString stepCount(qsizetype count);

}

#include "Workflows/WorkflowLauncherCommands.h"

#include "Text/Words.h"

using namespace Qt::StringLiterals;

CommandDescriptor WorkflowLauncherCommands::descriptor(const WorkflowDefinitionV1& workflow)
{
    return {
        .id = {runPrefix + workflow.id},
        .title = workflow.name,
        .subtitle = u"Workflow • "_s + stepCount(workflow.steps.size()),
        .iconName = u"point.3.connected.trianglepath.dotted"_s,
        .keywords = {u"workflow"_s, u"macro"_s, u"automation"_s, u"run"_s},
        .aliases = {workflow.name},
        .actions = {{u"run"_s, u"Run"_s, std::nullopt}},
        .arguments = {},
    };
}

std::optional<QString> WorkflowLauncherCommands::workflowID(const CommandID& command)
{
    const QString& text = command.rawValue;
    return text.startsWith(runPrefix) && text.size() > runPrefix.size() ? std::optional(text.sliced(runPrefix.size()))
                                                                        : std::nullopt;
}

QString WorkflowLauncherCommands::stepCount(qsizetype count) { return counted(count, u"step"_s); }

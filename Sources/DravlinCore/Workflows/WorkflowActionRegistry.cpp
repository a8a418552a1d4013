#include "Workflows/WorkflowActionRegistry.h"

#include "Windows/WindowLayoutSpec.h"
#include "Workflows/WorkflowArgumentPolicy.h"
#include "Workflows/WorkflowDefinitionValidator.h"

using namespace Qt::StringLiterals;
using enum WorkflowValidationError;

namespace {

struct ValueRule {
    QLatin1StringView actionID;
    QLatin1StringView key;
    bool (*isValid)(const QString& value);
};

bool isBuiltinLayout(const QString& id) { return BuiltinWindowLayouts::layout(id).has_value(); }

constexpr ValueRule valueRules[] = {
    {WorkflowActions::launch, "bundleIdentifier"_L1, WorkflowArgumentPolicy::isValidBundleIdentifier},
    {WorkflowActions::revealFile, "path"_L1, WorkflowArgumentPolicy::isValidHomeRelativePath},
    {WorkflowActions::openFile, "path"_L1, WorkflowArgumentPolicy::isValidHomeRelativePath},
    {WorkflowActions::applyLayout, "bundleIdentifier"_L1, WorkflowArgumentPolicy::isValidBundleIdentifier},
    {WorkflowActions::applyLayout, "layoutID"_L1, isBuiltinLayout},
};

Error<WorkflowValidationError> argumentError(
    WorkflowValidationError kind, const WorkflowStepV1& step, const QString& key)
{
    return {kind, {{"actionID"_L1, step.actionID}, {"key"_L1, key}}};
}

void validateArguments(const WorkflowStepV1& step, const WorkflowActionDescriptor& action)
{
    for (const QString& key : action.requiredArguments) {
        if (!step.arguments.contains(key))
            throw argumentError(missingArgument, step, key);
    }
    for (const QString& key : step.arguments.keys()) {
        if (!action.requiredArguments.contains(key) && !action.optionalArguments.contains(key))
            throw argumentError(unexpectedArgument, step, key);
    }
    for (const ValueRule& rule : valueRules) {
        if (rule.actionID == step.actionID && !rule.isValid(step.arguments.value(rule.key)))
            throw argumentError(invalidArgumentValue, step, rule.key);
    }
}

}

WorkflowActionRegistry::WorkflowActionRegistry(const QList<WorkflowActionDescriptor>& firstPartyActions)
{
    for (const WorkflowActionDescriptor& action : firstPartyActions)
        m_actions.insert(action.id, action);
}

const WorkflowActionRegistry& WorkflowActionRegistry::firstParty()
{
    using enum WorkflowCapability;
    constexpr auto freely = WorkflowConfirmationRequirement::none;
    constexpr auto onlyIfAllowed = WorkflowConfirmationRequirement::explicitly;
    static const WorkflowActionRegistry registry({
        {WorkflowActions::wait, u"Wait"_s, none, freely, {u"milliseconds"_s}, {}, 30'000},
        {WorkflowActions::copyText, u"Copy Text"_s, clipboardWrite, freely, {u"text"_s}, {}, 2'000},
        {WorkflowActions::openURL, u"Open URL"_s, externalApplication, onlyIfAllowed, {u"url"_s}, {}, 5'000},
        {WorkflowActions::launch, u"Launch Application"_s, externalApplication, freely, {u"bundleIdentifier"_s}, {},
            5'000},
        {WorkflowActions::revealFile, u"Show File in File Manager"_s, files, freely, {u"path"_s}, {}, 5'000},
        {WorkflowActions::openFile, u"Open File"_s, files, onlyIfAllowed, {u"path"_s}, {}, 5'000},
        {WorkflowActions::applyLayout, u"Apply Window Layout"_s, accessibility, onlyIfAllowed,
            {u"bundleIdentifier"_s, u"layoutID"_s}, {}, 5'000},
    });
    return registry;
}

std::optional<WorkflowActionDescriptor> WorkflowActionRegistry::descriptor(const QString& actionID) const
{
    const auto found = m_actions.constFind(actionID);
    return found == m_actions.constEnd() ? std::nullopt : std::optional(*found);
}

ValidatedWorkflowPlan WorkflowActionRegistry::validate(const WorkflowDefinitionV1& definition) const
{
    WorkflowDefinitionValidator::validateStructure(definition);
    ValidatedWorkflowPlan plan{definition, {}};
    for (const WorkflowStepV1& step : definition.steps) {
        const auto action = descriptor(step.actionID);
        if (!action)
            throw Error(unknownAction, {step.actionID});
        validateArguments(step, *action);
        plan.steps.append({step, *action});
    }
    return plan;
}

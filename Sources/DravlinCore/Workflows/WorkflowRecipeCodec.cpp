#include "Workflows/WorkflowRecipeCodec.h"

#include "Windows/WindowLayoutSpec.h"
#include "Workflows/WorkflowActionRegistry.h"
#include "Workflows/WorkflowArgumentPolicy.h"
#include "Workflows/WorkflowDefinitionValidator.h"

#include <QRegularExpression>
#include <QStringList>

using namespace Qt::StringLiterals;
using namespace WorkflowArgumentPolicy;
using enum WorkflowRecipeError;

namespace {

// The action's arguments, in the order of their keys.
using Values = std::optional<QStringList>;

bool isFilled(const QString& value) { return !value.isEmpty(); }

// As it was typed, if it keeps the rule.
template <auto rule>
Values same(const QString& value)
{
    return rule(value) ? QStringList{value} : Values();
}

Values millisecondsOf(const QString& value)
{
    const auto milliseconds = waitMilliseconds(value);
    return milliseconds ? QStringList{QString::number(*milliseconds)} : Values();
}

Values layoutOf(const QString& value)
{
    const qsizetype bar = value.indexOf(u'|');
    const QString application = value.left(bar).trimmed(), layout = value.mid(bar + 1).trimmed();
    const bool isValid = bar >= 0 && isValidBundleIdentifier(application) && BuiltinWindowLayouts::layout(layout);
    return isValid ? QStringList{application, layout} : Values();
}

// What rendering makes of a stored step that no recipe could have given.
enum class Faults {
    refused, // as an unsupported action
    refusedByName, // likewise, but an argument that is missing is named
    shown // for the user to mend: the recipe can't be saved before
};

struct Verb {
    QLatin1StringView name;
    QLatin1StringView actionID;
    Values (*read)(const QString& value);
    WorkflowRecipeError refusal;
    Faults faults;
};

constexpr Verb verbs[] = {
    {"copy"_L1, WorkflowActions::copyText, same<isFilled>, invalidLine, Faults::refusedByName},
    {"wait"_L1, WorkflowActions::wait, millisecondsOf, invalidWait, Faults::shown},
    {"open"_L1, WorkflowActions::openURL, same<webAddress>, invalidURL, Faults::shown},
    {"launch"_L1, WorkflowActions::launch, same<isValidBundleIdentifier>, invalidApplicationIdentifier,
        Faults::refusedByName},
    {"reveal"_L1, WorkflowActions::revealFile, same<isValidHomeRelativePath>, invalidPath, Faults::refused},
    {"file"_L1, WorkflowActions::openFile, same<isValidHomeRelativePath>, invalidPath, Faults::refused},
    {"layout"_L1, WorkflowActions::applyLayout, layoutOf, invalidWindowLayout, Faults::refused},
};

const QRegularExpression& lineBreak()
{
    static const QRegularExpression any(uR"((*BSR_UNICODE)\R)"_s);
    return any;
}

std::set<QString> keysOf(const Verb& verb)
{
    return WorkflowActionRegistry::firstParty().descriptor(verb.actionID)->requiredArguments;
}

WorkflowStepV1 stepOf(const QString& line, qsizetype number)
{
    const qsizetype colon = line.indexOf(u':');
    const QString name = line.left(colon).trimmed().toLower();
    const auto verb = std::ranges::find(verbs, name, &Verb::name);
    if (colon < 0 || verb == std::end(verbs))
        throw Error(invalidLine, {number});
    const Values values = verb->read(line.sliced(colon + 1).trimmed());
    if (!values)
        throw Error(verb->refusal, {number});

    WorkflowStepV1 step{.id = {}, .actionID = verb->actionID, .arguments = {}};
    for (auto value = values->begin(); const QString& key : keysOf(*verb))
        step.arguments.insert(key, *value++);
    return step;
}

QString lineOf(const WorkflowStepV1& step)
{
    const auto verb = std::ranges::find(verbs, step.actionID, &Verb::actionID);
    if (verb == std::end(verbs))
        throw Error(unsupportedAction, {step.actionID});
    QStringList values;
    for (const QString& key : keysOf(*verb)) {
        if (!step.arguments.contains(key) && verb->faults != Faults::refused)
            throw Error(WorkflowValidationError::missingArgument, {{"actionID"_L1, step.actionID}, {"key"_L1, key}});
        values.append(step.arguments.value(key));
    }
    const QString value = values.join(" | "_L1);
    // What follows a line break would become a step of its own.
    if (value.contains(lineBreak()) || (verb->faults != Faults::shown && verb->read(value.trimmed()) != values))
        throw Error(unsupportedAction, {step.actionID});
    return verb->name + ": "_L1 + value;
}

}

WorkflowDefinitionV1 WorkflowRecipeCodec::parse(const QString& id, const QString& name, const QString& recipe)
{
    if (recipe.toUtf8().size() > WorkflowLimits::maximumPayloadBytes)
        throw Error(recipeTooLarge);
    WorkflowDefinitionV1 definition{.id = id, .name = name, .steps = {}};
    qsizetype number = 0;
    for (const QString& line : recipe.split(lineBreak(), Qt::SkipEmptyParts)) {
        ++number;
        if (line.trimmed().isEmpty())
            continue;
        if (definition.steps.size() == WorkflowLimits::maximumSteps)
            throw Error(WorkflowValidationError::tooManySteps);
        WorkflowStepV1 step = stepOf(line, number);
        step.id = u"step-%1"_s.arg(definition.steps.size() + 1);
        definition.steps.append(step);
    }
    if (definition.steps.isEmpty())
        throw Error(emptyRecipe);
    WorkflowActionRegistry::firstParty().validate(definition);
    return definition;
}

QString WorkflowRecipeCodec::render(const WorkflowDefinitionV1& definition)
{
    QStringList lines;
    for (const WorkflowStepV1& step : definition.steps)
        lines.append(lineOf(step));
    return lines.join(u'\n');
}

#pragma once

#include "Workflows/WorkflowDefinition.h"

#include <set>

enum class WorkflowCapability { none, clipboardWrite, externalApplication, files, accessibility, network };

// Whether the user must allow an action each time before it runs.
enum class WorkflowConfirmationRequirement { none, explicitly, destructive };
template <>
inline constexpr auto rawValues<WorkflowConfirmationRequirement> =
    std::array{QLatin1StringView("none"), QLatin1StringView("explicit"), QLatin1StringView("destructive")};

struct WorkflowActionDescriptor {
    QString id;
    QString title;
    WorkflowCapability capability = WorkflowCapability::none; // what it touches
    WorkflowConfirmationRequirement confirmation = WorkflowConfirmationRequirement::none;
    std::set<QString> requiredArguments;
    std::set<QString> optionalArguments;
    int timeoutMilliseconds = 0;

    bool opensSomething() const
    {
        return capability == WorkflowCapability::externalApplication || capability == WorkflowCapability::files;
    }

    static constexpr auto jsonFields()
    {
        using Self = WorkflowActionDescriptor;
        return std::tuple(Json::Field("id", &Self::id), Json::Field("title", &Self::title),
            Json::Field("capability", &Self::capability), Json::Field("confirmation", &Self::confirmation),
            Json::Field("requiredArguments", &Self::requiredArguments),
            Json::Field("optionalArguments", &Self::optionalArguments),
            Json::Field("timeoutMilliseconds", &Self::timeoutMilliseconds));
    }
    bool operator==(const WorkflowActionDescriptor&) const = default;
};

struct ValidatedWorkflowStep {
    WorkflowStepV1 step;
    WorkflowActionDescriptor action;

    bool operator==(const ValidatedWorkflowStep&) const = default;
};

// A workflow whose actions all exist and have what they need. Nothing else is ever run.
struct ValidatedWorkflowPlan {
    WorkflowDefinitionV1 workflow;
    QList<ValidatedWorkflowStep> steps;

    bool operator==(const ValidatedWorkflowPlan&) const = default;
};

namespace WorkflowActions {

inline constexpr QLatin1StringView wait("workflow.wait");
inline constexpr QLatin1StringView copyText("clipboard.copy-text");
inline constexpr QLatin1StringView openURL("app.open-url");
inline constexpr QLatin1StringView launch("app.launch");
inline constexpr QLatin1StringView revealFile("file.reveal");
inline constexpr QLatin1StringView openFile("file.open");
inline constexpr QLatin1StringView applyLayout("window.apply-builtin");

}

// The actions that workflows may use, and no others.
class WorkflowActionRegistry {
public:
    explicit WorkflowActionRegistry(const QList<WorkflowActionDescriptor>& firstPartyActions);
    static const WorkflowActionRegistry& firstParty();

    std::optional<WorkflowActionDescriptor> descriptor(const QString& actionID) const;
    // Throws the first WorkflowValidationError. Waits, texts and addresses are checked by the recipe and the runner.
    ValidatedWorkflowPlan validate(const WorkflowDefinitionV1& definition) const;

private:
    QMap<QString, WorkflowActionDescriptor> m_actions;
};

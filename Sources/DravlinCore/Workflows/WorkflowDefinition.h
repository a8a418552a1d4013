#pragma once

#include "Json/JsonCoding.h"

// One action of a workflow, with what it is to act on.
struct WorkflowStepV1 {
    QString id; // unique within its workflow
    QString actionID;
    QMap<QString, QString> arguments;

    static constexpr auto jsonFields()
    {
        using Self = WorkflowStepV1;
        return std::tuple(Json::Field("id", &Self::id), Json::Field("actionID", &Self::actionID),
            Json::Field("arguments", &Self::arguments));
    }
    bool operator==(const WorkflowStepV1&) const = default;
};

// What the user runs by its name: steps that follow one another. WorkflowDefinitionValidator has its rules.
struct WorkflowDefinitionV1 {
    static constexpr int currentSchemaVersion = 1;

    int schemaVersion = currentSchemaVersion;
    QString id;
    QString name;
    QList<WorkflowStepV1> steps;

    static constexpr auto jsonFields()
    {
        using Self = WorkflowDefinitionV1;
        return std::tuple(Json::Field("schemaVersion", &Self::schemaVersion), Json::Field("id", &Self::id),
            Json::Field("name", &Self::name), Json::Field("steps", &Self::steps));
    }
    bool operator==(const WorkflowDefinitionV1&) const = default;
};

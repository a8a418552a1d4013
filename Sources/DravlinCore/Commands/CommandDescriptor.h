#pragma once

#include "Json/JsonCoding.h"

#include <QHashFunctions>
#include <QStringList>

#include <set>

// The identifier of one command, such as "launcher.open-settings". Any text will do.
struct CommandID {
    QString rawValue;

    Json::Value toJson() const { return {rawValue}; }
    static CommandID fromJson(const Json::Value& value) { return {value.as<QString>()}; }

    std::strong_ordering operator<=>(const CommandID&) const = default;
};

inline std::size_t qHash(const CommandID& id, std::size_t seed = 0) { return qHash(id.rawValue, seed); }

enum class CommandPermission { none, accessibility, files, contacts, calendar, microphone, screenRecording };

// One thing that the launcher offers to do with a command. The hint is drawn beside it, never parsed.
struct CommandActionDescriptor {
    QString id;
    QString title;
    std::optional<QString> keyboardHint;

    static constexpr auto jsonFields()
    {
        using Self = CommandActionDescriptor;
        return std::tuple(Json::Field("id", &Self::id), Json::Field("title", &Self::title),
            Json::Field("keyboardHint", &Self::keyboardHint));
    }
    bool operator==(const CommandActionDescriptor&) const = default;
};

struct CommandArgumentDescriptor {
    QString name;
    QString placeholder;
    bool isRequired = false;

    static constexpr auto jsonFields()
    {
        using Self = CommandArgumentDescriptor;
        return std::tuple(Json::Field("name", &Self::name), Json::Field("placeholder", &Self::placeholder),
            Json::Field("isRequired", &Self::isRequired));
    }
    bool operator==(const CommandArgumentDescriptor&) const = default;
};

// Everything that the launcher can list and run: built-in commands, those of extensions, and stored workflows.
struct CommandDescriptor {
    CommandID id;
    QString title;
    std::optional<QString> subtitle;
    QString iconName;
    QStringList keywords;
    QStringList aliases;
    QList<CommandActionDescriptor> actions;
    std::set<CommandPermission> permissionRequirements = {CommandPermission::none};
    QList<CommandArgumentDescriptor> arguments;

    static constexpr auto jsonFields()
    {
        using Self = CommandDescriptor;
        return std::tuple(Json::Field("id", &Self::id), Json::Field("title", &Self::title),
            Json::Field("subtitle", &Self::subtitle), Json::Field("iconName", &Self::iconName),
            Json::Field("keywords", &Self::keywords), Json::Field("aliases", &Self::aliases),
            Json::Field("actions", &Self::actions),
            Json::Field("permissionRequirements", &Self::permissionRequirements),
            Json::Field("arguments", &Self::arguments));
    }
    bool operator==(const CommandDescriptor&) const = default;
};

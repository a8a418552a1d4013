#pragma once

#include "Json/JsonCoding.h"

#include <QStringList>

enum class ExtensionCapability { scriptExecution };
template <>
inline constexpr auto rawValues<ExtensionCapability> = std::array{QLatin1StringView("script.execute")};

// One launcher command of a script extension, and the program that it runs.
struct ScriptCommandManifest {
    QString id;
    QString title;
    std::optional<QString> subtitle = std::nullopt;
    QStringList keywords = {};
    QStringList aliases = {};
    QString executable; // relative to the extension's folder
    QStringList arguments = {};
    bool acceptsQuery = false;
    qint64 timeoutMilliseconds = 0;
    qint64 maxOutputBytes = 0;

    static constexpr auto jsonFields()
    {
        using Self = ScriptCommandManifest;
        return std::tuple(Json::Field("id", &Self::id), Json::Field("title", &Self::title),
            Json::Field("subtitle", &Self::subtitle), Json::Field("keywords", &Self::keywords),
            Json::Field("aliases", &Self::aliases), Json::Field("executable", &Self::executable),
            Json::Field("arguments", &Self::arguments), Json::Field("acceptsQuery", &Self::acceptsQuery),
            Json::Field("timeoutMilliseconds", &Self::timeoutMilliseconds),
            Json::Field("maxOutputBytes", &Self::maxOutputBytes));
    }
    bool operator==(const ScriptCommandManifest&) const = default;
};

// The "manifest.json" of a script extension. ExtensionManifestValidator has its rules.
struct ExtensionManifestV1 {
    qint64 schemaVersion = 1;
    QString id;
    QString name;
    QString version;
    std::optional<QString> description = std::nullopt;
    std::set<ExtensionCapability> capabilities = {ExtensionCapability::scriptExecution};
    QList<ScriptCommandManifest> commands;

    static constexpr auto jsonFields()
    {
        using Self = ExtensionManifestV1;
        return std::tuple(Json::Field("schemaVersion", &Self::schemaVersion), Json::Field("id", &Self::id),
            Json::Field("name", &Self::name), Json::Field("version", &Self::version),
            Json::Field("description", &Self::description), Json::Field("capabilities", &Self::capabilities),
            Json::Field("commands", &Self::commands));
    }
    bool operator==(const ExtensionManifestV1&) const = default;
};

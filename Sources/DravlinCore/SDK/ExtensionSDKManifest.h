#pragma once

#include "Json/JsonCoding.h"

#include <QStringList>

enum class ExtensionSDKRuntime { javascriptESM };
template <>
inline constexpr auto rawValues<ExtensionSDKRuntime> = std::array{QLatin1StringView("javascript-esm")};

enum class ExtensionSDKCapability { emitResults };
template <>
inline constexpr auto rawValues<ExtensionSDKCapability> = std::array{QLatin1StringView("result.emit")};

// One launcher command of a JavaScript extension, and the file that it runs.
struct ExtensionSDKCommandManifest {
    QString id;
    QString title;
    std::optional<QString> subtitle = std::nullopt;
    QStringList keywords = {};
    QStringList aliases = {};
    QString entrypoint; // relative to the extension's folder
    bool acceptsQuery = false;
    qint64 timeoutMilliseconds = 0;
    qint64 maxResponseBytes = 0;

    static constexpr auto jsonFields()
    {
        using Self = ExtensionSDKCommandManifest;
        return std::tuple(Json::Field("id", &Self::id), Json::Field("title", &Self::title),
            Json::Field("subtitle", &Self::subtitle), Json::Field("keywords", &Self::keywords),
            Json::Field("aliases", &Self::aliases), Json::Field("entrypoint", &Self::entrypoint),
            Json::Field("acceptsQuery", &Self::acceptsQuery),
            Json::Field("timeoutMilliseconds", &Self::timeoutMilliseconds),
            Json::Field("maxResponseBytes", &Self::maxResponseBytes));
    }
    bool operator==(const ExtensionSDKCommandManifest&) const = default;
};

// The "manifest.json" of a JavaScript extension. ExtensionSDKProtocolV1 has its rules.
struct ExtensionSDKManifestV1 {
    qint64 schemaVersion = 1;
    qint64 sdkProtocolVersion = 1;
    QString id;
    QString name;
    QString version;
    ExtensionSDKRuntime runtime = ExtensionSDKRuntime::javascriptESM;
    std::set<ExtensionSDKCapability> capabilities = {ExtensionSDKCapability::emitResults};
    QList<ExtensionSDKCommandManifest> commands;

    std::set<QString> entrypoints() const // several commands may share one
    {
        std::set<QString> paths;
        for (const ExtensionSDKCommandManifest& command : commands)
            paths.insert(command.entrypoint);
        return paths;
    }

    static constexpr auto jsonFields()
    {
        using Self = ExtensionSDKManifestV1;
        return std::tuple(Json::Field("schemaVersion", &Self::schemaVersion),
            Json::Field("sdkProtocolVersion", &Self::sdkProtocolVersion), Json::Field("id", &Self::id),
            Json::Field("name", &Self::name), Json::Field("version", &Self::version),
            Json::Field("runtime", &Self::runtime), Json::Field("capabilities", &Self::capabilities),
            Json::Field("commands", &Self::commands));
    }
    bool operator==(const ExtensionSDKManifestV1&) const = default;
};

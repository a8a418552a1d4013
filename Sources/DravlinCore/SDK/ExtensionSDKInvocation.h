#pragma once

#include "Json/JsonCoding.h"

// What an extension's JavaScript is given, and what it answers. ExtensionSDKProtocolV1 has the rules.

struct ExtensionSDKInvocationRequestV1 {
    qint64 protocolVersion = 1;
    QString requestID;
    QString extensionID;
    QString commandID; // within its manifest
    std::optional<QString> query = std::nullopt;

    static constexpr auto jsonFields()
    {
        using Self = ExtensionSDKInvocationRequestV1;
        return std::tuple(Json::Field("protocolVersion", &Self::protocolVersion),
            Json::Field("requestID", &Self::requestID), Json::Field("extensionID", &Self::extensionID),
            Json::Field("commandID", &Self::commandID), Json::Field("query", &Self::query));
    }
    bool operator==(const ExtensionSDKInvocationRequestV1&) const = default;
};

enum class ExtensionSDKInvocationStatus { success, error };

// One row for the launcher.
struct ExtensionSDKResultV1 {
    QString title;
    std::optional<QString> subtitle = std::nullopt;
    std::optional<QString> copyText = std::nullopt;

    static constexpr auto jsonFields()
    {
        using Self = ExtensionSDKResultV1;
        return std::tuple(Json::Field("title", &Self::title), Json::Field("subtitle", &Self::subtitle),
            Json::Field("copyText", &Self::copyText));
    }
    bool operator==(const ExtensionSDKResultV1&) const = default;
};

struct ExtensionSDKInvocationResponseV1 {
    qint64 protocolVersion = 1;
    QString requestID;
    ExtensionSDKInvocationStatus status = ExtensionSDKInvocationStatus::success;
    QList<ExtensionSDKResultV1> results = {}; // none with an error
    std::optional<QString> message = std::nullopt;

    static constexpr auto jsonFields()
    {
        using Self = ExtensionSDKInvocationResponseV1;
        return std::tuple(Json::Field("protocolVersion", &Self::protocolVersion),
            Json::Field("requestID", &Self::requestID), Json::Field("status", &Self::status),
            Json::Field("results", &Self::results), Json::Field("message", &Self::message));
    }
    bool operator==(const ExtensionSDKInvocationResponseV1&) const = default;
};

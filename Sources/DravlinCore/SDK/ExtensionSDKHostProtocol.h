#pragma once

#include "Extensions/ExtensionHostProtocol.h"
#include "SDK/ExtensionSDKInvocation.h"

// One run of a command: Dravlin writes a request to DravlinSDKHost, and reads one response from it.

struct ExtensionSDKHostRequestV1 {
    qint64 hostProtocolVersion = 1;
    QString extensionRootPath;
    QString entrypoint;
    ExtensionSDKInvocationRequestV1 invocation;
    qint64 timeoutMilliseconds = 0;
    qint64 maxResponseBytes = 0; // of the extension's answer

    static constexpr auto jsonFields()
    {
        using Self = ExtensionSDKHostRequestV1;
        return std::tuple(Json::Field("hostProtocolVersion", &Self::hostProtocolVersion),
            Json::Field("extensionRootPath", &Self::extensionRootPath), Json::Field("entrypoint", &Self::entrypoint),
            Json::Field("invocation", &Self::invocation),
            Json::Field("timeoutMilliseconds", &Self::timeoutMilliseconds),
            Json::Field("maxResponseBytes", &Self::maxResponseBytes));
    }
    bool operator==(const ExtensionSDKHostRequestV1&) const = default;
};

using ExtensionSDKHostExecutionStatus = ExtensionExecutionStatus;

struct ExtensionSDKHostResponseV1 {
    qint64 hostProtocolVersion = 1;
    QString requestID;
    ExtensionSDKHostExecutionStatus status = ExtensionSDKHostExecutionStatus::failed;
    std::optional<ExtensionSDKInvocationResponseV1> response = std::nullopt; // with success alone
    std::optional<QString> message = std::nullopt; // what went wrong; without success alone

    const std::optional<QString>& failure() const { return message; }

    static constexpr auto jsonFields()
    {
        using Self = ExtensionSDKHostResponseV1;
        return std::tuple(Json::Field("hostProtocolVersion", &Self::hostProtocolVersion),
            Json::Field("requestID", &Self::requestID), Json::Field("status", &Self::status),
            Json::Field("response", &Self::response), Json::Field("message", &Self::message));
    }
    bool operator==(const ExtensionSDKHostResponseV1&) const = default;
};

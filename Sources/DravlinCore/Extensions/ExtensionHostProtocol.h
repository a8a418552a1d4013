#pragma once

#include "Json/JsonCoding.h"

#include <QStringList>

// One run of a script: Dravlin writes a request to DravlinExtensionHost, and reads one response from it.

struct ExtensionHostRequest {
    static constexpr qsizetype maximumBytes = 1024 * 1024;
    static constexpr qsizetype maximumQueryLength = 16'384; // in characters

    qint64 protocolVersion = 1;
    QString extensionID;
    QString commandID; // within its manifest
    QString extensionRootPath;
    QString executableRelativePath;
    QStringList arguments = {};
    std::optional<QString> query = std::nullopt; // one more argument, even when it is empty
    qint64 timeoutMilliseconds = 0;
    qint64 maxOutputBytes = 0;

    static constexpr auto jsonFields()
    {
        using Self = ExtensionHostRequest;
        return std::tuple(Json::Field("protocolVersion", &Self::protocolVersion),
            Json::Field("extensionID", &Self::extensionID), Json::Field("commandID", &Self::commandID),
            Json::Field("extensionRootPath", &Self::extensionRootPath),
            Json::Field("executableRelativePath", &Self::executableRelativePath),
            Json::Field("arguments", &Self::arguments), Json::Field("query", &Self::query),
            Json::Field("timeoutMilliseconds", &Self::timeoutMilliseconds),
            Json::Field("maxOutputBytes", &Self::maxOutputBytes));
    }
    bool operator==(const ExtensionHostRequest&) const = default;
};

enum class ExtensionExecutionStatus { success, failed, timedOut, rejected };

struct ExtensionHostResponse {
    static constexpr qsizetype maximumBytes = 2 * 1024 * 1024;

    qint64 protocolVersion = 1;
    ExtensionExecutionStatus status = ExtensionExecutionStatus::failed;
    std::optional<qint32> exitCode = std::nullopt; // after a signal, 128 and its number
    QString output = {}; // trimmed, like the next
    QString errorOutput = {};
    bool outputTruncated = false; // either of the two
    double durationMilliseconds = 0;
    std::optional<QString> message = std::nullopt; // what went wrong

    std::optional<QString> failure() const
    {
        return status == ExtensionExecutionStatus::success ? std::nullopt
                                                           : std::optional(message.value_or(errorOutput));
    }

    static constexpr auto jsonFields()
    {
        using Self = ExtensionHostResponse;
        return std::tuple(Json::Field("protocolVersion", &Self::protocolVersion), Json::Field("status", &Self::status),
            Json::Field("exitCode", &Self::exitCode), Json::Field("output", &Self::output),
            Json::Field("errorOutput", &Self::errorOutput), Json::Field("outputTruncated", &Self::outputTruncated),
            Json::Field("durationMilliseconds", &Self::durationMilliseconds), Json::Field("message", &Self::message));
    }
    bool operator==(const ExtensionHostResponse&) const = default;
};

#pragma once

#include "Commands/CommandDescriptor.h"
#include "SDK/ExtensionSDKHostProtocol.h"
#include "SDK/ExtensionSDKManifest.h"

enum class ExtensionSDKValidationError {
    unsupportedSchema, // carries the version, like the next
    unsupportedProtocol,
    unsupportedRuntime,
    unsupportedCapability, // carries a text
    invalidExtensionID,
    invalidExtensionName,
    invalidVersion,
    missingResultCapability,
    invalidCommandCount,
    invalidCommandID,
    duplicateCommandID,
    invalidCommandTitle,
    invalidEntrypoint,
    invalidTimeout,
    invalidResponseLimit,
    invalidMetadata,
    invalidRequestID,
    invalidQuery,
    invalidResultCount,
    invalidResult,
    responseMismatch
};

// What a JavaScript extension may be, what passes between it and Dravlin, and what its commands are to the launcher.
namespace ExtensionSDKProtocolV1 {

inline constexpr qint64 protocolVersion = 1;
inline constexpr qint64 maximumManifestBytes = 256 * 1024;
inline constexpr qsizetype maximumExtensions = 64;
inline constexpr qsizetype maximumCommandsPerExtension = 64;
inline constexpr qsizetype maximumCommandsTotal = 512;
inline constexpr qint64 maximumSourceBytes = 1024 * 1024;
inline constexpr qsizetype maximumQueryBytes = 16'384;
inline constexpr qint64 minimumTimeoutMilliseconds = 100;
inline constexpr qint64 maximumTimeoutMilliseconds = 30'000;
inline constexpr qint64 minimumResponseBytes = 1024;
inline constexpr qint64 maximumResponseBytes = 512 * 1024;
inline constexpr qsizetype maximumResults = 32;
inline constexpr qsizetype maximumFieldBytes = 8192;
inline constexpr qsizetype maximumHostRequestBytes = 1024 * 1024;
inline constexpr qsizetype maximumHostOutputBytes = 768 * 1024;
inline constexpr qsizetype maximumExtensionRootPathBytes = 4096;
inline constexpr qint64 runnerBestEffortDataLimitBytes = 512 * 1024 * 1024;

// Each throws the first rule that is broken, as an ExtensionSDKValidationError.
void validate(const ExtensionSDKManifestV1& manifest);
void validate(const ExtensionSDKInvocationRequestV1& request);
void validate(const ExtensionSDKInvocationResponseV1& response, const ExtensionSDKInvocationRequestV1& request);
void validate(const ExtensionSDKHostRequestV1& request);
void validate(const ExtensionSDKHostResponseV1& response, const ExtensionSDKHostRequestV1& request);

// A path that ExtensionManifestValidator calls safe, of a JavaScript file.
bool isSafeModuleEntrypoint(const QString& path);

inline constexpr QLatin1StringView commandPrefix("sdk.");
CommandID commandIdentifier(const QString& extensionID, const QString& commandID);
CommandDescriptor descriptor(const ExtensionSDKManifestV1& extension, const ExtensionSDKCommandManifest& command);

}

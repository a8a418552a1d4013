#pragma once

#include "Commands/CommandDescriptor.h"
#include "Extensions/ExtensionManifest.h"

enum class ExtensionValidationError {
    unsupportedSchema, // carries the version
    unsupportedCapability, // carries a text
    invalidExtensionID,
    invalidExtensionName,
    invalidVersion,
    missingScriptExecutionCapability,
    invalidCommandCount,
    invalidCommandID,
    duplicateCommandID,
    invalidCommandTitle,
    invalidExecutablePath,
    invalidArguments,
    invalidTimeout,
    invalidOutputLimit
};

// What a script extension may be, and what its commands are to the launcher.
namespace ExtensionManifestValidator {

inline constexpr qint64 maximumManifestBytes = 256 * 1024;
inline constexpr qsizetype maximumExtensions = 64;
inline constexpr qsizetype maximumCommandsPerExtension = 64;
inline constexpr qsizetype maximumCommandsTotal = 512;
inline constexpr qint64 minimumTimeoutMilliseconds = 100;
inline constexpr qint64 maximumTimeoutMilliseconds = 30'000;
inline constexpr qint64 minimumOutputBytes = 1024;
inline constexpr qint64 maximumOutputBytes = 1024 * 1024;
inline constexpr qsizetype maximumArguments = 32;
inline constexpr qsizetype maximumArgumentLength = 4096; // in characters

// Throws the first rule that is broken, as an ExtensionValidationError.
void validate(const ExtensionManifestV1& manifest);

// An identifier as Text/Identifier.h has it, beginning with a letter.
bool isValidIdentifier(const QString& value, qsizetype maximumLength);
// By its text alone it names something below a folder. ExtensionPaths looks at where it really leads.
bool isSafeRelativePath(const QString& path);
bool areValidArguments(const QStringList& arguments);
bool isValidTimeout(qint64 milliseconds);
bool isValidOutputLimit(qint64 bytes);

// Both parts may hold dots, so it can't be taken apart again, and two commands may get the same.
inline constexpr QLatin1StringView commandPrefix("extension.");
CommandID commandIdentifier(const QString& extensionID, const QString& commandID);
CommandDescriptor descriptor(
    const QString& extensionID, const QString& extensionName, const ScriptCommandManifest& command);

}

#include "Extensions/ExtensionManifestValidator.h"

#include "Base/Files.h"
#include "Text/Characters.h"
#include "Text/Identifier.h"

#include <QSet>

using namespace Qt::StringLiterals;
using enum ExtensionValidationError;

namespace {

bool isShortText(const QString& text, qsizetype maximumLength)
{
    const QString trimmed = text.trimmed();
    return !trimmed.isEmpty() && Characters::count(trimmed) <= maximumLength;
}

}

void ExtensionManifestValidator::validate(const ExtensionManifestV1& manifest)
{
    require(manifest.schemaVersion == 1, unsupportedSchema, {manifest.schemaVersion});
    require(isValidIdentifier(manifest.id, 120), invalidExtensionID);
    require(isShortText(manifest.name, 120), invalidExtensionName);
    require(isShortText(manifest.version, 64), invalidVersion);
    require(manifest.capabilities.contains(ExtensionCapability::scriptExecution), missingScriptExecutionCapability);
    require(manifest.capabilities.size() == 1, unsupportedCapability, {u"unknown"_s});
    require(
        !manifest.commands.isEmpty() && manifest.commands.size() <= maximumCommandsPerExtension, invalidCommandCount);

    QSet<QString> seen;
    for (const ScriptCommandManifest& command : manifest.commands) {
        require(isValidIdentifier(command.id, 96), invalidCommandID);
        require(!seen.contains(command.id), duplicateCommandID);
        seen.insert(command.id);
        require(isShortText(command.title, 160), invalidCommandTitle);
        require(isSafeRelativePath(command.executable), invalidExecutablePath);
        require(areValidArguments(command.arguments), invalidArguments);
        require(isValidTimeout(command.timeoutMilliseconds), invalidTimeout);
        require(isValidOutputLimit(command.maxOutputBytes), invalidOutputLimit);
    }
}

bool ExtensionManifestValidator::isValidIdentifier(const QString& value, qsizetype maximumLength)
{
    return isIdentifier(value, maximumLength) && value.front().isLetter();
}

bool ExtensionManifestValidator::isSafeRelativePath(const QString& path)
{
    return !path.startsWith(u'~') && Files::isPlainRelativePath(path);
}

bool ExtensionManifestValidator::areValidArguments(const QStringList& arguments)
{
    const auto fits = [](const QString& argument) { return Characters::count(argument) <= maximumArgumentLength; };
    return arguments.size() <= maximumArguments && std::ranges::all_of(arguments, fits);
}

bool ExtensionManifestValidator::isValidTimeout(qint64 milliseconds)
{
    return milliseconds >= minimumTimeoutMilliseconds && milliseconds <= maximumTimeoutMilliseconds;
}

bool ExtensionManifestValidator::isValidOutputLimit(qint64 bytes)
{
    return bytes >= minimumOutputBytes && bytes <= maximumOutputBytes;
}

CommandID ExtensionManifestValidator::commandIdentifier(const QString& extensionID, const QString& commandID)
{
    return {commandPrefix + extensionID + u'.' + commandID};
}

CommandDescriptor ExtensionManifestValidator::descriptor(
    const QString& extensionID, const QString& extensionName, const ScriptCommandManifest& command)
{
    using Arguments = QList<CommandArgumentDescriptor>;
    return {
        .id = commandIdentifier(extensionID, command.id),
        .title = command.title,
        .subtitle = command.subtitle.value_or(extensionName + " extension"_L1),
        .iconName = u"terminal"_s,
        .keywords = command.keywords + QStringList{extensionName, u"extension"_s, u"script"_s},
        .aliases = command.aliases,
        .actions = {{u"run"_s, u"Run"_s, std::nullopt}},
        .arguments = command.acceptsQuery ? Arguments(1, {u"query"_s, u"Text"_s}) : Arguments(),
    };
}

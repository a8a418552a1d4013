#include "SDK/ExtensionSDKProtocol.h"

#include "Extensions/ExtensionManifestValidator.h"
#include "Text/BoundedText.h"

#include <QSet>

using namespace Qt::StringLiterals;
using enum ExtensionSDKValidationError;
using ExtensionManifestValidator::isValidIdentifier;

namespace {

constexpr qsizetype longestExtensionID = 120;
constexpr qsizetype longestCommandID = 96;

void requireProtocol(qint64 version)
{
    require(version == ExtensionSDKProtocolV1::protocolVersion, unsupportedProtocol, {version});
}

bool isWithin(qint64 value, qint64 minimum, qint64 maximum) { return value >= minimum && value <= maximum; }

bool areValidLabels(const QStringList& labels)
{
    return labels.size() <= 32
        && std::ranges::all_of(labels, [](const QString& label) { return isBoundedText(label, 512); });
}

// Of a manifest's command and of the request to run it.
void requireSoundRun(const auto& run)
{
    using namespace ExtensionSDKProtocolV1;
    require(isSafeModuleEntrypoint(run.entrypoint), invalidEntrypoint);
    require(isWithin(run.timeoutMilliseconds, minimumTimeoutMilliseconds, maximumTimeoutMilliseconds), invalidTimeout);
    require(isWithin(run.maxResponseBytes, minimumResponseBytes, maximumResponseBytes), invalidResponseLimit);
}

bool isValidResult(const ExtensionSDKResultV1& result)
{
    constexpr qsizetype limit = ExtensionSDKProtocolV1::maximumFieldBytes;
    return isBoundedText(result.title, limit) && fits(result.subtitle.value_or(QString()), limit)
        && fits(result.copyText.value_or(QString()), limit);
}

bool isValidFailure(const std::optional<QString>& message)
{
    return message && isBoundedText(*message, ExtensionSDKProtocolV1::maximumFieldBytes);
}

}

void ExtensionSDKProtocolV1::validate(const ExtensionSDKManifestV1& manifest)
{
    require(manifest.schemaVersion == 1, unsupportedSchema, {manifest.schemaVersion});
    requireProtocol(manifest.sdkProtocolVersion);
    require(isValidIdentifier(manifest.id, longestExtensionID), invalidExtensionID);
    require(isBoundedText(manifest.name, 512), invalidExtensionName);
    require(isBoundedText(manifest.version, 128), invalidVersion);
    require(manifest.capabilities.contains(ExtensionSDKCapability::emitResults), missingResultCapability);
    require(manifest.capabilities.size() == 1, unsupportedCapability, {u"unknown"_s});
    require(isWithin(manifest.commands.size(), 1, maximumCommandsPerExtension), invalidCommandCount);

    QSet<QString> seen;
    for (const ExtensionSDKCommandManifest& command : manifest.commands) {
        require(isValidIdentifier(command.id, longestCommandID), invalidCommandID);
        require(!seen.contains(command.id), duplicateCommandID);
        seen.insert(command.id);
        require(isBoundedText(command.title, 1024), invalidCommandTitle);
        require(fits(command.subtitle.value_or(QString()), 2048), invalidMetadata);
        require(areValidLabels(command.keywords) && areValidLabels(command.aliases), invalidMetadata);
        requireSoundRun(command);
    }
}

void ExtensionSDKProtocolV1::validate(const ExtensionSDKInvocationRequestV1& request)
{
    requireProtocol(request.protocolVersion);
    require(isValidIdentifier(request.requestID, 128), invalidRequestID);
    require(isValidIdentifier(request.extensionID, longestExtensionID), invalidCommandID);
    require(isValidIdentifier(request.commandID, longestCommandID), invalidCommandID);
    require(fits(request.query.value_or(QString()), maximumQueryBytes), invalidQuery);
}

void ExtensionSDKProtocolV1::validate(
    const ExtensionSDKInvocationResponseV1& response, const ExtensionSDKInvocationRequestV1& request)
{
    requireProtocol(response.protocolVersion);
    require(response.requestID == request.requestID, responseMismatch);
    require(response.results.size() <= maximumResults, invalidResultCount);
    if (response.status == ExtensionSDKInvocationStatus::success)
        require(std::ranges::all_of(response.results, isValidResult), invalidResult);
    else
        require(response.results.isEmpty() && isValidFailure(response.message), invalidResult);
}

void ExtensionSDKProtocolV1::validate(const ExtensionSDKHostRequestV1& request)
{
    requireProtocol(request.hostProtocolVersion);
    const QString& root = request.extensionRootPath;
    require(root.startsWith(u'/') && !root.contains(QChar::Null) && fits(root, maximumExtensionRootPathBytes),
        invalidEntrypoint);
    requireSoundRun(request);
    validate(request.invocation);
}

void ExtensionSDKProtocolV1::validate(
    const ExtensionSDKHostResponseV1& response, const ExtensionSDKHostRequestV1& request)
{
    requireProtocol(response.hostProtocolVersion);
    require(response.requestID == request.invocation.requestID, responseMismatch);
    if (response.status == ExtensionSDKHostExecutionStatus::success) {
        require(response.response && !response.message, invalidResult);
        validate(*response.response, request.invocation);
    } else {
        require(!response.response && isValidFailure(response.message), invalidResult);
    }
}

bool ExtensionSDKProtocolV1::isSafeModuleEntrypoint(const QString& path)
{
    return ExtensionManifestValidator::isSafeRelativePath(path)
        && (path.endsWith(".mjs"_L1, Qt::CaseInsensitive) || path.endsWith(".js"_L1, Qt::CaseInsensitive));
}

CommandID ExtensionSDKProtocolV1::commandIdentifier(const QString& extensionID, const QString& commandID)
{
    return {commandPrefix + extensionID + u'.' + commandID};
}

CommandDescriptor ExtensionSDKProtocolV1::descriptor(
    const ExtensionSDKManifestV1& extension, const ExtensionSDKCommandManifest& command)
{
    using Arguments = QList<CommandArgumentDescriptor>;
    return {
        .id = commandIdentifier(extension.id, command.id),
        .title = command.title,
        .subtitle = command.subtitle.value_or(u"SDK · "_s + extension.name),
        .iconName = u"shippingbox.and.arrow.backward"_s,
        .keywords = command.keywords + QStringList{extension.name, u"sdk"_s, u"extension"_s},
        .aliases = command.aliases,
        .actions = {{u"run"_s, u"Run"_s, u"↩"_s}},
        .arguments = command.acceptsQuery ? Arguments(1, {u"query"_s, u"Optional query"_s}) : Arguments(),
    };
}

#include "Hosts/SDKExtensionHostClient.h"

#include "Base/UUID.h"
#include "Catalogs/SDKExtensionCatalog.h"
#include "SDK/ExtensionSDKProtocol.h"
#include "System/Installation.h"
#include "Text/BoundedText.h"

using namespace Qt::StringLiterals;

namespace {

ExtensionSDKHostResponseV1 refusal(const QString& requestID, const QString& message)
{
    return {.requestID = requestID, .status = ExtensionSDKHostExecutionStatus::rejected, .message = message};
}

ExtensionSDKHostRequestV1 requestFor(const SDKExtensionRuntimeCommand& runtime, const std::optional<QString>& query)
{
    const ExtensionSDKCommandManifest& command = runtime.command;
    if (command.acceptsQuery && query && !fits(*query, ExtensionSDKProtocolV1::maximumQueryBytes))
        throw refusal(u"req-long"_s, u"This text is too long: an SDK extension takes up to 16,384 bytes."_s);
    const ExtensionSDKHostRequestV1 request{
        .extensionRootPath = runtime.rootPath,
        .entrypoint = command.entrypoint,
        .invocation = {.requestID = "req-"_L1 + newUpperCaseUUID(),
            .extensionID = runtime.extensionID,
            .commandID = command.id,
            .query = command.acceptsQuery ? std::optional(query.value_or(QString())) : std::nullopt},
        .timeoutMilliseconds = command.timeoutMilliseconds,
        .maxResponseBytes = command.maxResponseBytes,
    };
    ExtensionSDKProtocolV1::validate(request);
    return request;
}

void checkResponse(const ExtensionSDKHostResponseV1& response, const ExtensionSDKHostRequestV1& request)
{
    try {
        ExtensionSDKProtocolV1::validate(response, request);
    } catch (const Error<ExtensionSDKValidationError>&) {
        throw UnusableResponse{u"SDK host protocol validation failed"_s};
    }
}

}

QString SDKExtensionHostClient::ownHelperPath() { return Installation::running().helperPath(u"DravlinSDKHost"_s); }

SDKExtensionHostClient::SDKExtensionHostClient(std::shared_ptr<SDKExtensionCatalog> catalog, const QString& helperPath)
    : m_catalog(std::move(catalog)), m_helper{helperPath, "SDK host"_L1,
                                         ExtensionSDKProtocolV1::maximumHostRequestBytes,
                                         ExtensionSDKProtocolV1::maximumHostOutputBytes}
{
}

SDKExtensionInvocationResult SDKExtensionHostClient::run(
    const CommandID& commandID, const std::optional<QString>& query, std::stop_token stop) const
{
    if (!m_catalog->isAsSigned(commandID))
        return {refusal(u"req-changed"_s, describe(Error(SDKExtensionSignedPackageError::integrityMismatch)))};
    const ExtensionSDKHostResponseV1 quarantined =
        refusal(u"req-quarantined"_s, u"SDK extension is temporarily quarantined after repeated failures."_s);
    return runCommand(*m_catalog, commandID, quarantined, [&](const SDKExtensionRuntimeCommand& command) {
        return m_helper.ask(requestFor(command, query), checkResponse, stop);
    });
}

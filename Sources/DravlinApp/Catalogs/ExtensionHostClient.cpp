#include "Catalogs/ExtensionHostClient.h"

#include "Catalogs/ExtensionCatalog.h"
#include "System/Installation.h"
#include "Text/Characters.h"

using namespace Qt::StringLiterals;

namespace {

ExtensionHostRequest requestFor(const ExtensionRuntimeCommand& runtime, const std::optional<QString>& query)
{
    const ScriptCommandManifest& command = runtime.command;
    const QString text = Characters::first(query.value_or(QString()), ExtensionHostRequest::maximumQueryLength);
    return {
        .extensionID = runtime.extensionID,
        .commandID = command.id,
        .extensionRootPath = runtime.rootPath,
        .executableRelativePath = command.executable,
        .arguments = command.arguments,
        .query = command.acceptsQuery ? std::optional(text) : std::nullopt,
        .timeoutMilliseconds = command.timeoutMilliseconds,
        .maxOutputBytes = command.maxOutputBytes,
    };
}

std::optional<ExtensionHostResponse> decodedResponse(const QByteArray& document)
{
    try {
        const auto response = Json::decode<ExtensionHostResponse>(document);
        return response.protocolVersion == 1 ? std::optional(response) : std::nullopt;
    } catch (const Error<JsonError>&) {
        return std::nullopt;
    }
}

}

QString ExtensionHostClient::ownHelperPath() { return Installation::running().helperPath(u"DravlinExtensionHost"_s); }

ExtensionHostClient::ExtensionHostClient(std::shared_ptr<ExtensionCatalog> catalog, const QString& helperPath)
    : m_catalog(std::move(catalog)), m_helper{helperPath, ExtensionHostRequest::maximumBytes,
                                         ExtensionHostResponse::maximumBytes}
{
}

ExtensionInvocationResult ExtensionHostClient::run(
    const CommandID& commandID, const std::optional<QString>& query) const
{
    const auto command = m_catalog->command(commandID);
    if (!command)
        throw Error(HostClientError::commandUnavailable);
    const QString& extensionID = command->extensionID;
    if (m_catalog->isQuarantined(extensionID)) {
        const auto message = u"Extension is temporarily quarantined after repeated failures."_s;
        return {{.status = ExtensionExecutionStatus::rejected, .message = message}, true};
    }

    const HelperAnswer answer = m_helper.ask(Json::encode(requestFor(*command, query)));
    const auto response = decodedResponse(answer.response.value_or(QByteArray()));
    if (!response) {
        m_catalog->recordFailure(extensionID,
            answer.response ? "invalid helper response "_L1 + answer.errorText : u"oversized helper response"_s);
        throw Error(HostClientError::invalidResponse);
    }
    if (response->status != ExtensionExecutionStatus::success)
        return {*response, m_catalog->recordFailure(extensionID, response->message.value_or(response->errorOutput))};
    m_catalog->recordSuccess(extensionID);
    return {*response, false};
}

#include "Hosts/ExtensionHostClient.h"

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

void checkVersion(const ExtensionHostResponse& response, const ExtensionHostRequest&)
{
    require(response.protocolVersion == 1, JsonError::wrongType);
}

}

QString ExtensionHostClient::ownHelperPath() { return Installation::running().helperPath(u"DravlinExtensionHost"_s); }

ExtensionHostClient::ExtensionHostClient(std::shared_ptr<ExtensionCatalog> catalog, const QString& helperPath)
    : m_catalog(std::move(catalog)), m_helper{helperPath, "helper"_L1, ExtensionHostRequest::maximumBytes,
                                         ExtensionHostResponse::maximumBytes}
{
}

ExtensionInvocationResult ExtensionHostClient::run(
    const CommandID& commandID, const std::optional<QString>& query, std::stop_token quitting) const
{
    const ExtensionHostResponse quarantined{.status = ExtensionExecutionStatus::rejected,
        .message = u"Extension is temporarily quarantined after repeated failures."_s};
    return runCommand(*m_catalog, commandID, quarantined, [&](const ExtensionRuntimeCommand& command) {
        return m_helper.ask(requestFor(command, query), checkVersion, quitting);
    });
}

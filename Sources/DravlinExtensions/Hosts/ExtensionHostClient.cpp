#include "Hosts/ExtensionHostClient.h"

#include "Catalogs/ExtensionCatalog.h"
#include "System/Installation.h"
#include "Text/Characters.h"

using namespace Qt::StringLiterals;

namespace {

ExtensionHostResponse refusal(const QString& message)
{
    return {.status = ExtensionExecutionStatus::rejected, .message = message};
}

ExtensionHostRequest requestFor(const ExtensionRuntimeCommand& runtime, const std::optional<QString>& query)
{
    const ScriptCommandManifest& command = runtime.command;
    // What a script makes of a part would pass for that of the whole.
    if (command.acceptsQuery && query && Characters::count(*query) > ExtensionHostRequest::maximumQueryLength)
        throw refusal(u"This text is too long: an extension takes up to 16,384 characters."_s);
    return {
        .extensionID = runtime.extensionID,
        .commandID = command.id,
        .extensionRootPath = runtime.rootPath,
        .executableRelativePath = command.executable,
        .arguments = command.arguments,
        .query = command.acceptsQuery ? std::optional(query.value_or(QString())) : std::nullopt,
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
    const ExtensionHostResponse quarantined =
        refusal(u"Extension is temporarily quarantined after repeated failures."_s);
    return runCommand(*m_catalog, commandID, quarantined, [&](const ExtensionRuntimeCommand& command) {
        return m_helper.ask(requestFor(command, query), checkVersion, quitting);
    });
}

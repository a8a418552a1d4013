#include "SelfChecks/Modes.h"

#include "Catalogs/SDKExtensionCatalog.h"
#include "Catalogs/SDKExtensionHostClient.h"
#include "Extensions/ExtensionPaths.h"
#include "Launcher/UnifiedLauncherResult.h"
#include "SelfChecks/Fixtures.h"

#include <QFileInfo>

#include <future>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;
using Status = ExtensionSDKHostExecutionStatus;

namespace {

enum class M9SDKCatalogBridgeAcceptanceError {
    helperMissing,
    discoveryFailed,
    unsafeManifestSurfaced,
    invocationSearchFailed,
    executionFailed,
    emittedResultTranslationFailed,
    quarantineFailed,
    cancellationFailed
};
using enum M9SDKCatalogBridgeAcceptanceError;

const QString bridgeID = u"com.quenzel.sdk.bridge"_s;
const QString privilegedID = u"com.quenzel.sdk.privileged"_s;

constexpr const char* greeting = R"(globalThis.__dravlinHandle = function(request) {
  const who = (request.query || "Dravlin").trim() || "Dravlin";
  return {
    protocolVersion: 1,
    requestID: request.requestID,
    status: "success",
    results: [
      { title: `Hello ${who}`, subtitle: "from isolated SDK", copyText: `Hello ${who}` },
      { title: "Second bounded result", copyText: "second" }
    ]
  };
};)";
constexpr const char* endlessLoop = "globalThis.__dravlinHandle = function(request) { while (true) {} };";
constexpr const char* emptyAnswer = "globalThis.__dravlinHandle = () => ({});";

// The private catalog, and what is put into it.
class Extensions {
public:
    void write(const QString& file, const QByteArray& contents) const
    {
        const QString path = m_root.pathOf(file);
        Files::createFolder(QFileInfo(path).path());
        Files::write(path, contents);
    }

    void add(const QString& folder, const QString& id, const QString& name, const ExtensionSDKCommandManifest& command,
        const char* source = nullptr) const
    {
        const QString place = "Extensions/SDK/"_L1 + folder + u'/';
        const ExtensionSDKManifestV1 manifest{.id = id, .name = name, .version = u"1.0.0"_s, .commands = {command}};
        write(place + "manifest.json"_L1, Json::encode(manifest));
        if (source)
            write(place + command.entrypoint, source);
    }

    void link(const QString& target, const QString& file) const
    {
        require(QFile::link(m_root.pathOf(target), m_root.pathOf(file)), FileError::unwritable, {file});
    }

    SDKExtensionCatalogPaths paths() const { return SDKExtensionCatalogPaths(m_root.path()); }

private:
    const FixtureFolder m_root = FixtureFolder::temporary(u"dravlin-m9-catalog-bridge-"_s);
};

// One sound extension, and four that must be refused.
void addBridgeAndEscapes(const Extensions& extensions)
{
    ExtensionSDKCommandManifest hello{
        .id = u"hello"_s,
        .title = u"SDK Hello"_s,
        .subtitle = u"M9 catalog bridge acceptance"_s,
        .keywords = {u"hello"_s, u"bridge"_s},
        .aliases = {u"greet"_s},
        .entrypoint = u"dist/hello.mjs"_s,
        .acceptsQuery = true,
        .timeoutMilliseconds = 750,
        .maxResponseBytes = 65'536,
    };
    const auto name = u"Bridge Acceptance"_s;
    extensions.add(u"hello"_s, bridgeID, name, hello, greeting);

    extensions.write(u"Extensions/SDK/privileged/manifest.json"_s,
        R"({"schemaVersion":1,"sdkProtocolVersion":1,"id":"com.quenzel.sdk.privileged","name":"Privileged",)"
        R"("version":"1","runtime":"javascript-esm","capabilities":["result.emit","network"],)"
        R"("commands":[{"id":"bad","title":"Bad","entrypoint":"bad.mjs"}]})");
    extensions.write(u"Extensions/SDK/privileged/bad.mjs"_s, emptyAnswer);

    hello.entrypoint = u"../escape.mjs"_s;
    extensions.add(u"traversal"_s, u"com.quenzel.sdk.traversal"_s, name, hello);

    hello.entrypoint = u"link.mjs"_s;
    extensions.add(u"symlink-entry"_s, u"com.quenzel.sdk.symlink"_s, name, hello);
    extensions.write(u"outside.mjs"_s, emptyAnswer);
    extensions.link(u"outside.mjs"_s, u"Extensions/SDK/symlink-entry/link.mjs"_s);
    extensions.link(u"Extensions/SDK/hello"_s, u"Extensions/SDK/root-link"_s);
}

void checkDiscovery(const SDKExtensionCatalogSnapshot& snapshot)
{
    require(snapshot.commands.size() == 1 && snapshot.commands.first().extensionID == bridgeID
            && snapshot.rejectedManifestCount >= 4,
        discoveryFailed);
    for (const SDKExtensionRuntimeCommand& command : snapshot.commands)
        require(command.extensionID != privilegedID, unsafeManifestSurfaced);
}
// Runs the command with the argument that the search found, and gives how many rows it answered.
qsizetype checkRun(const SDKExtensionCatalogSnapshot& snapshot, const SDKExtensionHostClient& client)
{
    const QList<ExtensionCommandSearchMatch> matches = snapshot.search(u"greet Ondri"_s, 10);
    const CommandID command{u"sdk.com.quenzel.sdk.bridge.hello"_s};
    require(matches.size() == 1 && matches.first().descriptor.id == command
            && matches.first().invocationArgument == u"Ondri"_s,
        invocationSearchFailed);

    const auto answer = client.run(command, matches.first().invocationArgument).response.response;
    require(answer && answer->status == ExtensionSDKInvocationStatus::success && answer->results.size() == 2
            && answer->results.first().title == "Hello Ondri"_L1,
        executionFailed);

    const QList<UnifiedLauncherResult> rows = sdkLauncherResults(answer->results, command);
    const auto* const first = rows.isEmpty() ? nullptr : rows.first().as<SDKEmittedLauncherItem>();
    require(rows.size() == 2 && first && rows.first().id().startsWith("sdk-result:sdk.com.quenzel.sdk.bridge.hello:"_L1)
            && first->value.copyText == u"Hello Ondri"_s,
        emittedResultTranslationFailed);
    return answer->results.size();
}

std::optional<CommandID> commandOf(const SDKExtensionCatalogSnapshot& snapshot, const QString& extensionID)
{
    const auto found = std::ranges::find(snapshot.commands, extensionID, &SDKExtensionRuntimeCommand::extensionID);
    return found == snapshot.commands.end() ? std::nullopt : std::optional(found->descriptor.id);
}

void checkQuarantine(const Extensions& extensions, SDKExtensionCatalog& catalog, const SDKExtensionHostClient& client)
{
    const auto id = u"com.quenzel.sdk.loop"_s;
    const ExtensionSDKCommandManifest loop{.id = u"loop"_s,
        .title = u"SDK Loop"_s,
        .entrypoint = u"loop.mjs"_s,
        .timeoutMilliseconds = 150,
        .maxResponseBytes = 16'384};
    extensions.add(u"loop"_s, id, u"Loop Acceptance"_s, loop, endlessLoop);
    const auto command = commandOf(catalog.reload(), id);
    require(command.has_value(), quarantineFailed);
    for (int failure = 1; failure <= 3; ++failure) {
        const SDKExtensionInvocationResult result = client.run(*command);
        require(result.response.status == Status::timedOut && (result.quarantined || failure < 3), quarantineFailed);
    }
    const SDKExtensionCatalogSnapshot snapshot = catalog.reload();
    require(snapshot.quarantinedExtensionIDs.contains(id) && !commandOf(snapshot, id), quarantineFailed);
}

void checkCancellation(const Extensions& extensions, SDKExtensionCatalog& catalog, const SDKExtensionHostClient& client)
{
    const auto id = u"com.quenzel.sdk.cancel"_s;
    const ExtensionSDKCommandManifest wait{.id = u"wait"_s,
        .title = u"SDK Wait"_s,
        .entrypoint = u"wait.mjs"_s,
        .timeoutMilliseconds = 3000,
        .maxResponseBytes = 16'384};
    extensions.add(u"cancel"_s, id, u"Cancel Acceptance"_s, wait, endlessLoop);
    const auto command = commandOf(catalog.reload(), id);
    require(command.has_value(), cancellationFailed);

    std::stop_source stop;
    auto run = std::async(std::launch::async,
        [&] { return isRefused(HostClientError::cancelled, [&] { client.run(*command, {}, stop.get_token()); }); });
    run.wait_for(75ms);
    stop.request_stop();
    require(run.get(), cancellationFailed);
    const SDKExtensionCatalogSnapshot snapshot = catalog.reload();
    require(!snapshot.quarantinedExtensionIDs.contains(id) && commandOf(snapshot, id), cancellationFailed);
}

QString run()
{
    const QString helper = qEnvironmentVariable("DRAVLIN_SDK_HOST_PATH", SDKExtensionHostClient::ownHelperPath());
    require(ExtensionPaths::isExecutableFile(helper), helperMissing);

    const Extensions extensions;
    addBridgeAndEscapes(extensions);
    const auto catalog = std::make_shared<SDKExtensionCatalog>(extensions.paths());
    const SDKExtensionCatalogSnapshot snapshot = catalog->reload();
    checkDiscovery(snapshot);

    const SDKExtensionHostClient client(catalog, helper);
    const qsizetype emitted = checkRun(snapshot, client);
    checkQuarantine(extensions, *catalog, client);
    checkCancellation(extensions, *catalog, client);
    return u"discovered=%1 emitted=%2 rejected=%3; quarantine + cancellation PASS."_s.arg(
        QString::number(snapshot.commands.size()), QString::number(emitted),
        QString::number(snapshot.rejectedManifestCount));
}

}

// Runs JavaScript extensions of its own through the real helper program.
const SelfCheckMode m9SDKCatalogBridgeAcceptance{"M9 SDK catalog bridge smoke"_L1, run};

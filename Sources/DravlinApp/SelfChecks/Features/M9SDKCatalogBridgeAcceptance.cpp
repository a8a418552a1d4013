#include "SelfChecks/Modes.h"

#include "Base/Files.h"
#include "Catalogs/SDKExtensionCatalog.h"
#include "Extensions/ExtensionPaths.h"
#include "Fixtures/SDKExtensionFixture.h"
#include "Hosts/SDKExtensionHostClient.h"
#include "Launcher/UnifiedLauncherResult.h"
#include "SDK/ExtensionSDKProtocol.h"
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
constexpr const char* emptyAnswer = "globalThis.__dravlinHandle = () => ({});";

void install(const QString& folder, const ExtensionSDKManifestV1& manifest, const char* source)
{
    writeManifest(folder, manifest);
    const QString entrypoint = folder + u'/' + manifest.commands.first().entrypoint;
    Files::createFolder(QFileInfo(entrypoint).path());
    Files::write(entrypoint, source);
}

// One sound extension, and four that must be refused.
void installBridgeAndEscapes(const FixtureFolder& root, const QString& extensions)
{
    ExtensionSDKManifestV1 manifest = fixtureManifest(bridgeID, u"Bridge Acceptance"_s, u"hello"_s);
    ExtensionSDKCommandManifest& hello = manifest.commands.first();
    hello.title = u"SDK Hello"_s;
    hello.subtitle = u"M9 catalog bridge acceptance"_s;
    hello.keywords = {u"hello"_s, u"bridge"_s};
    hello.aliases = {u"greet"_s};
    hello.entrypoint = u"dist/hello.mjs"_s;
    hello.acceptsQuery = true;
    hello.maxResponseBytes = 65'536;
    install(extensions + "/hello"_L1, manifest, greeting);
    makeLink(extensions + "/hello"_L1, extensions + "/root-link"_L1);

    const QString privileged = extensions + "/privileged"_L1;
    Files::createFolder(privileged);
    Files::write(privileged + "/manifest.json"_L1,
        R"({"schemaVersion":1,"sdkProtocolVersion":1,"id":"com.quenzel.sdk.privileged","name":"Privileged",)"
        R"("version":"1","runtime":"javascript-esm","capabilities":["result.emit","network"],)"
        R"("commands":[{"id":"bad","title":"Bad","entrypoint":"bad.mjs"}]})");
    Files::write(privileged + "/bad.mjs"_L1, emptyAnswer);

    manifest.id = u"com.quenzel.sdk.traversal"_s;
    hello.entrypoint = u"../escape.mjs"_s;
    writeManifest(extensions + "/traversal"_L1, manifest);

    manifest.id = u"com.quenzel.sdk.symlink"_s;
    hello.entrypoint = u"link.mjs"_s;
    writeManifest(extensions + "/symlink-entry"_L1, manifest);
    Files::write(root.pathOf(u"outside.mjs"_s), emptyAnswer);
    makeLink(root.pathOf(u"outside.mjs"_s), extensions + "/symlink-entry/link.mjs"_L1);
}

void checkDiscovery(const SDKExtensionCatalogSnapshot& snapshot)
{
    require(snapshot.commands.size() == 1 && snapshot.commands.first().extensionID == bridgeID
            && snapshot.leftOut.size() >= 4,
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

// Installs an extension that never answers, and gives its command.
CommandID installLoop(SDKExtensionCatalog& catalog, const QString& id, const QString& commandID, qint64 timeout,
    M9SDKCatalogBridgeAcceptanceError ifMissing)
{
    ExtensionSDKManifestV1 manifest = fixtureManifest(id, u"SDK Loop"_s, commandID);
    manifest.commands.first().timeoutMilliseconds = timeout;
    install(catalog.paths().sdkExtensionsPath + u'/' + commandID, manifest,
        "globalThis.__dravlinHandle = function(request) { while (true) {} };");
    require(hasCommandOf(catalog.reload(), id), ifMissing);
    return ExtensionSDKProtocolV1::commandIdentifier(id, commandID);
}

void checkQuarantine(SDKExtensionCatalog& catalog, const SDKExtensionHostClient& client)
{
    const auto id = u"com.quenzel.sdk.loop"_s;
    const CommandID command = installLoop(catalog, id, u"loop"_s, 150, quarantineFailed);
    for (int failure = 1; failure <= 3; ++failure) {
        const SDKExtensionInvocationResult result = client.run(command);
        require(result.response.status == Status::timedOut && (result.quarantined || failure < 3), quarantineFailed);
    }
    const SDKExtensionCatalogSnapshot snapshot = catalog.reload();
    require(snapshot.quarantinedExtensionIDs.contains(id) && !hasCommandOf(snapshot, id), quarantineFailed);
}

void checkCancellation(SDKExtensionCatalog& catalog, const SDKExtensionHostClient& client)
{
    const auto id = u"com.quenzel.sdk.cancel"_s;
    const CommandID command = installLoop(catalog, id, u"wait"_s, 3000, cancellationFailed);
    std::stop_source stop;
    auto run = std::async(std::launch::async,
        [&] { return isRefused(HostClientError::cancelled, [&] { client.run(command, {}, stop.get_token()); }); });
    run.wait_for(75ms);
    stop.request_stop();
    require(run.get(), cancellationFailed);
    const SDKExtensionCatalogSnapshot snapshot = catalog.reload();
    require(!snapshot.quarantinedExtensionIDs.contains(id) && hasCommandOf(snapshot, id), cancellationFailed);
}

QString run()
{
    const QString helper = qEnvironmentVariable("DRAVLIN_SDK_HOST_PATH", SDKExtensionHostClient::ownHelperPath());
    require(ExtensionPaths::isExecutableFile(helper), helperMissing);

    const FixtureFolder root = FixtureFolder::temporary(u"dravlin-m9-catalog-bridge-"_s);
    const auto catalog = std::make_shared<SDKExtensionCatalog>(SDKExtensionCatalogPaths(root.path()));
    installBridgeAndEscapes(root, catalog->paths().sdkExtensionsPath);
    const SDKExtensionCatalogSnapshot snapshot = catalog->reload();
    checkDiscovery(snapshot);

    const SDKExtensionHostClient client(catalog, helper);
    const qsizetype emitted = checkRun(snapshot, client);
    checkQuarantine(*catalog, client);
    checkCancellation(*catalog, client);
    return u"discovered=%1 emitted=%2 rejected=%3; quarantine + cancellation PASS."_s.arg(
        QString::number(snapshot.commands.size()), QString::number(emitted), QString::number(snapshot.leftOut.size()));
}

}

// Runs JavaScript extensions of its own through the real helper program.
const SelfCheckMode m9SDKCatalogBridgeAcceptance{"M9 SDK catalog bridge smoke"_L1, run};

#include "SelfChecks/Modes.h"

#include "Catalogs/ExtensionCatalog.h"
#include "Extensions/ExtensionManifestValidator.h"
#include "Extensions/ExtensionPaths.h"
#include "Hosts/ExtensionHostClient.h"
#include "SelfChecks/Fixtures.h"
#include "SelfChecks/Timing.h"

#include <QFile>
#include <QScopeGuard>

using namespace Qt::StringLiterals;
using Status = ExtensionExecutionStatus;

namespace {

enum class ExtensionAcceptanceError {
    searchLatency,
    helperMissing,
    catalogCount,
    argumentSearch,
    executionOutput,
    outputLimit,
    descendantCleanup,
    timeoutExpected,
    quarantineExpected,
    traversalAccepted,
    environmentLeak
};
using enum ExtensionAcceptanceError;

const QString sampleID = u"com.quenzel.acceptance"_s;
const QString traversalID = u"com.quenzel.unsafe"_s;
const QString linkedManifestID = u"com.quenzel.manifestlinkescape"_s;
const QString linkedFolderID = u"com.quenzel.symlinkescape"_s;

void writeScript(const QString& path, const QByteArray& lines)
{
    Files::write(path, "#!/bin/sh\n" + lines + '\n');
    const auto everybodyMayRun = QFile::ReadOwner | QFile::WriteOwner | QFile::ExeOwner | QFile::ReadGroup
        | QFile::ExeGroup | QFile::ReadOther | QFile::ExeOther;
    require(QFile::setPermissions(path, everybodyMayRun), FileError::unwritable, {path});
}

void writeSample(const QString& folder)
{
    Files::createFolder(folder);
    ExtensionManifestV1 manifest{
        .id = sampleID, .name = u"Acceptance Extension"_s, .version = u"1.0.0"_s, .commands = {}};
    const auto add = [&](const QString& id, const QString& title, qint64 timeout, qint64 outputBytes,
                         const char* lines) {
        writeScript(u"%1/%2.sh"_s.arg(folder, id), lines);
        manifest.commands.append({.id = id,
            .title = title,
            .executable = id + ".sh"_L1,
            .timeoutMilliseconds = timeout,
            .maxOutputBytes = outputBytes});
    };
    add(u"hello"_s, u"Hello Extension"_s, 2000, 16'384, R"(printf 'hello:%s\n' "$1")");
    add(u"large"_s, u"Large Output"_s, 2000, 1024, "i=0\nwhile [ $i -lt 5000 ]; do printf 'x'; i=$((i+1)); done");
    add(u"slow"_s, u"Slow Script"_s, 150, 4096, "sleep 1\nprintf 'too-late\\n'");
    add(u"environment"_s, u"Environment Isolation"_s, 2000, 4096,
        R"(printf '%s\n' "${DRAVLIN_M5_SECRET_SENTINEL-unset}")");
    add(u"background"_s, u"Background Descendant Cleanup"_s, 2000, 4096,
        "(trap '' TERM; sleep 5) &\nprintf 'spawned\\n'");

    ScriptCommandManifest& hello = manifest.commands.first();
    hello.keywords = {u"hello"_s};
    hello.aliases = {u"hi"_s};
    hello.acceptsQuery = true;
    Files::write(folder + "/manifest.json"_L1, Json::encode(manifest));
}

// Three ways out of the Extensions folder: by a path, by a linked manifest, by a linked folder.
void writeEscapes(const FixtureFolder& root)
{
    const auto writeManifest = [&](const QString& file, const QString& id, const QString& name,
                                   const QString& program) {
        const ScriptCommandManifest escape{.id = u"escape"_s,
            .title = u"Escape"_s,
            .executable = program,
            .timeoutMilliseconds = 3000,
            .maxOutputBytes = 131'072};
        Files::write(root.pathOf(file),
            Json::encode(ExtensionManifestV1{.id = id, .name = name, .version = u"1"_s, .commands = {escape}}));
    };
    for (const QString& folder : {u"Extensions/unsafe"_s, u"Extensions/manifest-link-unsafe"_s, u"outside-extension"_s})
        Files::createFolder(root.pathOf(folder));

    writeManifest(u"Extensions/unsafe/manifest.json"_s, traversalID, u"Unsafe"_s, u"../outside.sh"_s);

    writeScript(root.pathOf(u"Extensions/manifest-link-unsafe/escape.sh"_s), R"(printf 'manifest-link-escape\n')");
    writeManifest(u"outside-manifest.json"_s, linkedManifestID, u"Manifest Link Escape"_s, u"escape.sh"_s);
    makeLink(root.pathOf(u"outside-manifest.json"_s), root.pathOf(u"Extensions/manifest-link-unsafe/manifest.json"_s));

    writeScript(root.pathOf(u"outside-extension/escape.sh"_s), R"(printf 'escaped\n')");
    writeManifest(u"outside-extension/manifest.json"_s, linkedFolderID, u"Symlink Escape"_s, u"escape.sh"_s);
    makeLink(root.pathOf(u"outside-extension"_s), root.pathOf(u"Extensions/symlink-unsafe"_s));
}

void checkCatalog(const ExtensionCatalogSnapshot& snapshot)
{
    const QStringList unsafeIDs = {traversalID, linkedManifestID, linkedFolderID};
    require(snapshot.commands.size() == 5, catalogCount);
    for (const ExtensionRuntimeCommand& command : snapshot.commands)
        require(!unsafeIDs.contains(command.extensionID), traversalAccepted);
    require(snapshot.leftOut.size() >= unsafeIDs.size(), traversalAccepted);
}

bool printed(const ExtensionHostResponse& response, const QString& output)
{
    return response.status == Status::success && response.output == output;
}

void checkLiteralArgument(const ExtensionCatalogSnapshot& snapshot, const ExtensionHostClient& client)
{
    const QString argument = u"target-value; echo should-not-run"_s;
    const auto match = snapshot.search("hello "_L1 + argument, 10).value(0);
    require(match.descriptor.id.rawValue == "extension.com.quenzel.acceptance.hello"_L1
            && match.invocationArgument == argument,
        argumentSearch);
    require(printed(client.run(match.descriptor.id, match.invocationArgument).response, "hello:"_L1 + argument),
        executionOutput);
}

void checkIsolation(const ExtensionHostClient& client)
{
    const auto run = [&](const QString& id) {
        return client.run(ExtensionManifestValidator::commandIdentifier(sampleID, id));
    };
    constexpr const char* sentinel = "DRAVLIN_M5_SECRET_SENTINEL";
    qputenv(sentinel, "stay-unshared");
    const auto unset = qScopeGuard([] { qunsetenv(sentinel); });
    require(printed(run(u"environment"_s).response, u"unset"_s), environmentLeak);

    const ExtensionHostResponse large = run(u"large"_s).response;
    require(
        large.status == Status::success && large.output.toUtf8().size() <= 1024 && large.outputTruncated, outputLimit);

    const ExtensionHostResponse background = run(u"background"_s).response;
    require(printed(background, u"spawned"_s) && background.durationMilliseconds < 750, descendantCleanup);

    for (int failure = 1; failure <= 3; ++failure) {
        const ExtensionInvocationResult slow = run(u"slow"_s);
        require(slow.response.status == Status::timedOut, timeoutExpected);
        require(slow.quarantined || failure < 3, quarantineExpected);
    }
    const ExtensionInvocationResult refused = run(u"slow"_s);
    require(refused.response.status == Status::rejected && refused.quarantined, quarantineExpected);
}

ExtensionCatalogSnapshot makePerformanceSnapshot(int count)
{
    ExtensionCatalogSnapshot snapshot;
    for (int number = 0; number < count; ++number) {
        const ScriptCommandManifest command{
            .id = u"command%1"_s.arg(number),
            .title = u"Build Command %1"_s.arg(number),
            .keywords = {u"build"_s, u"developer"_s, u"command"_s},
            .aliases = {u"bc%1"_s.arg(number)},
            .executable = u"tool"_s,
            .acceptsQuery = true,
            .timeoutMilliseconds = 3000,
            .maxOutputBytes = 131'072,
        };
        snapshot.commands.emplace_back(
            u"com.quenzel.perf%1"_s.arg(number / 64), u"Performance"_s, command, u"/tmp/perf"_s);
    }
    return snapshot;
}

QString run()
{
    const QString helper = qEnvironmentVariable("DRAVLIN_EXTENSION_HOST_PATH", ExtensionHostClient::ownHelperPath());
    require(ExtensionPaths::isExecutableFile(helper), helperMissing);

    const auto root = FixtureFolder::temporary(u"dravlin-m5-acceptance-"_s);
    writeSample(root.pathOf(u"Extensions/sample"_s));
    writeEscapes(root);
    const auto catalog = std::make_shared<ExtensionCatalog>(ExtensionCatalogPaths(root.path()));
    const ExtensionCatalogSnapshot snapshot = catalog->reload();
    checkCatalog(snapshot);

    const ExtensionHostClient client(catalog, helper);
    checkLiteralArgument(snapshot, client);
    checkIsolation(client);
    catalog->clearQuarantine();

    const ExtensionCatalogSnapshot many = makePerformanceSnapshot(512);
    const auto search = [&] { many.search(u"build command 173"_s, 25); };
    const double p95 =
        withinBudget(percentile95(samplesOf(70, search, 10), P95Rule::scaledLastIndex), 10, searchLatency);
    return u"%1 executable commands + traversal rejection; isolated helper execution/output bound + descendant cleanup "
           u"PASS; timeout + 3-failure quarantine PASS; warm 512-command search p95 %2 ms."_s.arg(
               QString::number(snapshot.commands.size()), threeDecimals(p95));
}

}

// Runs scripts of its own through the real helper program.
const SelfCheckMode extensionAcceptance{"M5 extension smoke"_L1, run};

#include "Fixtures/SDKExtensionFixture.h"

#include "Base/Files.h"

using namespace Qt::StringLiterals;

ExtensionSDKManifestV1 fixtureManifest(const QString& id, const QString& name, const QString& commandID)
{
    return {.id = id,
        .name = name,
        .version = u"1.0.0"_s,
        .commands = {{.id = commandID,
            .title = name,
            .entrypoint = u"main.mjs"_s,
            .timeoutMilliseconds = 750,
            .maxResponseBytes = 32'768}}};
}

QByteArray fixtureHandler(const QByteArray& title)
{
    return "globalThis.__dravlinHandle = function(request) { return { protocolVersion: 1, requestID: "
           "request.requestID, status: 'success', results: [{ title: '"
        + title + "' }] }; };";
}

void writeManifest(const QString& folder, const ExtensionSDKManifestV1& manifest)
{
    Files::createFolder(folder);
    Files::write(folder + "/manifest.json"_L1, Json::encode(manifest));
}

void writePackage(const QString& folder, const SignedExtension& content)
{
    Files::createFolder(folder + "/payload"_L1);
    Files::write(folder + "/package.json"_L1, Json::encode(content.package));
    for (const auto& [path, contents] : content.files)
        Files::write(folder + "/payload/"_L1 + path, contents);
}

bool hasCommandOf(const SDKExtensionCatalogSnapshot& snapshot, const QString& extensionID)
{
    return std::ranges::find(snapshot.commands, extensionID, &SDKExtensionRuntimeCommand::extensionID)
        != snapshot.commands.end();
}

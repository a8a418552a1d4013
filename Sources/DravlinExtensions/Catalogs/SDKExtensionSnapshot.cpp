#include "Catalogs/SDKExtensionSnapshot.h"

#include "SDK/ExtensionSDKProtocol.h"

SDKExtensionRuntimeCommand::SDKExtensionRuntimeCommand(
    const ExtensionSDKManifestV1& manifest, const ExtensionSDKCommandManifest& declared, const QString& folder)
    : SearchableExtensionCommand(ExtensionSDKProtocolV1::descriptor(manifest, declared), declared.id),
      extensionID(manifest.id), command(declared), rootPath(folder)
{
}

QList<ExtensionCommandSearchMatch> SDKExtensionCatalogSnapshot::search(
    const QString& query, qsizetype limit, LauncherTextRanker::Letters letters) const
{
    constexpr int labelScore = 1075; // above all that the ranker gives, and the labels of scripts
    return ExtensionCommandSearch(query, labelScore, letters).bestOf(commands, limit);
}

std::optional<SDKExtensionSummary> SDKExtensionCatalogSnapshot::extension(const QString& id) const
{
    const auto found = std::ranges::find(extensions, id, &SDKExtensionSummary::id);
    return found == extensions.end() ? std::nullopt : std::optional(*found);
}

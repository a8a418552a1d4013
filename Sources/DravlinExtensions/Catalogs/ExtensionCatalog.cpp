#include "Catalogs/ExtensionCatalog.h"

#include "Base/UserFolders.h"
#include "Catalogs/ExtensionFolders.h"
#include "Extensions/ExtensionManifestValidator.h"
#include "Extensions/ExtensionPaths.h"

#include <QFileInfo>

using namespace Qt::StringLiterals;

namespace {

// A command that can't run, or whose identifier is taken, costs the others of its extension nothing.
void addCommands(ExtensionCatalogSnapshot& snapshot, const ExtensionManifestV1& manifest, const QString& rootPath)
{
    for (const ScriptCommandManifest& command : manifest.commands) {
        if (snapshot.commands.size() == ExtensionManifestValidator::maximumCommandsTotal)
            return;
        const CommandID id = ExtensionManifestValidator::commandIdentifier(manifest.id, command.id);
        const QString name = QFileInfo(rootPath).fileName();
        if (QFileInfo(rootPath + u'/' + command.executable).isSymLink()
            || !ExtensionPaths::containedExecutable(rootPath, command.executable))
            snapshot.leftOut.append(u"%1: %2 is no executable file"_s.arg(name, command.executable));
        else if (commandWithID(snapshot.commands, id))
            snapshot.leftOut.append(
                u"%1: another extension has the command %2.%3"_s.arg(name, manifest.id, command.id));
        else
            snapshot.commands.emplace_back(manifest.id, manifest.name, command, rootPath);
    }
}

}

ExtensionCatalogPaths ExtensionCatalogPaths::applicationSupport()
{
    return ExtensionCatalogPaths(UserFolders::applicationSupport());
}

ExtensionCatalogPaths::ExtensionCatalogPaths(const QString& root)
    : extensionsPath(root + "/Extensions"_L1), healthPath(root + "/extension-health-v1.json"_L1)
{
}

void ExtensionCatalogPaths::prepare() const { Files::createFolder(extensionsPath); }

ExtensionRuntimeCommand::ExtensionRuntimeCommand(
    const QString& ownerID, const QString& ownerName, const ScriptCommandManifest& declared, const QString& folder)
    : SearchableExtensionCommand(ExtensionManifestValidator::descriptor(ownerID, ownerName, declared), declared.id),
      extensionID(ownerID), command(declared), rootPath(folder)
{
}

QList<ExtensionCommandSearchMatch> ExtensionCatalogSnapshot::search(
    const QString& query, qsizetype limit, LauncherTextRanker::Letters letters) const
{
    constexpr int labelScore = 1050; // above all that the ranker gives
    return ExtensionCommandSearch(query, labelScore, letters).bestOf(commands, limit);
}

ExtensionCatalog::ExtensionCatalog(const ExtensionCatalogPaths& paths)
    : QuarantiningCatalog(paths.healthPath), m_paths(paths)
{
    m_paths.prepare();
}

ExtensionCatalogSnapshot ExtensionCatalog::discover(Date now)
{
    ExtensionCatalogSnapshot snapshot;
    const auto take = [&](const QString& rootPath, const QByteArray& document) {
        const auto manifest = Json::decode<ExtensionManifestV1>(document);
        ExtensionManifestValidator::validate(manifest);
        if (isLeftOut(manifest.id, now))
            snapshot.quarantinedExtensionIDs.insert(manifest.id);
        else
            addCommands(snapshot, manifest, rootPath);
    };
    const QStringList folders = forEachExtensionFolder(m_paths.extensionsPath, take);
    snapshot.leftOut += folders;
    return snapshot;
}

#include "Catalogs/ExtensionCatalog.h"

#include "Base/UserFolders.h"
#include "Catalogs/ExtensionFolders.h"
#include "Extensions/ExtensionManifestValidator.h"
#include "Extensions/ExtensionPaths.h"
#include "Integrations/LifecycleLog.h"

#include <QFileInfo>

using namespace Qt::StringLiterals;

namespace {

const ExtensionRuntimeCommand* find(const QList<ExtensionRuntimeCommand>& commands, const CommandID& id)
{
    const auto found = std::ranges::find_if(commands, [&](const auto& command) { return command.descriptor.id == id; });
    return found == commands.end() ? nullptr : &*found;
}

// A command that can't run, or whose identifier is taken, costs the others of its extension nothing.
void addCommands(ExtensionCatalogSnapshot& snapshot, const ExtensionManifestV1& manifest, const QString& rootPath)
{
    for (const ScriptCommandManifest& command : manifest.commands) {
        if (snapshot.commands.size() == ExtensionManifestValidator::maximumCommandsTotal)
            return;
        const bool isSound = !QFileInfo(rootPath + u'/' + command.executable).isSymLink()
            && ExtensionPaths::containedExecutable(rootPath, command.executable)
            && !find(snapshot.commands, ExtensionManifestValidator::commandIdentifier(manifest.id, command.id));
        if (isSound)
            snapshot.commands.emplace_back(manifest.id, manifest.name, command, rootPath);
        else
            ++snapshot.rejectedManifestCount;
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

QList<ExtensionCommandSearchMatch> ExtensionCatalogSnapshot::search(const QString& query, qsizetype limit) const
{
    constexpr int labelScore = 1050; // above all that the ranker gives
    return ExtensionCommandSearch(query, labelScore).bestOf(commands, limit);
}

ExtensionCatalog::ExtensionCatalog(const ExtensionCatalogPaths& paths) : m_paths(paths), m_health(paths.healthPath) { }

ExtensionCatalogSnapshot ExtensionCatalog::snapshot(Date now)
{
    const std::lock_guard lock(m_mutex);
    if (!m_isCurrent || now >= m_firstQuarantineEnd)
        loadFromDisk(now);
    return m_snapshot;
}

ExtensionCatalogSnapshot ExtensionCatalog::reload(Date now)
{
    const std::lock_guard lock(m_mutex);
    loadFromDisk(now);
    return m_snapshot;
}

std::optional<ExtensionRuntimeCommand> ExtensionCatalog::command(const CommandID& id, Date now)
{
    const std::lock_guard lock(m_mutex);
    if (m_snapshot.commands.isEmpty() || now >= m_firstQuarantineEnd)
        loadFromDisk(now);
    const ExtensionRuntimeCommand* const found = find(m_snapshot.commands, id);
    return found ? std::optional(*found) : std::nullopt;
}

bool ExtensionCatalog::isQuarantined(const QString& extensionID, Date now)
{
    const std::lock_guard lock(m_mutex);
    return m_health.quarantineEnd(extensionID, now).has_value();
}

void ExtensionCatalog::recordSuccess(const QString& extensionID)
{
    const std::lock_guard lock(m_mutex);
    m_isCurrent = false;
    m_health.recordSuccess(extensionID);
}

bool ExtensionCatalog::recordFailure(const QString& extensionID, const QString& reason, Date now)
{
    const std::lock_guard lock(m_mutex);
    m_isCurrent = false;
    return m_health.recordFailure(extensionID, reason, now);
}

void ExtensionCatalog::clearQuarantine()
{
    const std::lock_guard lock(m_mutex);
    m_isCurrent = false;
    m_health.clearQuarantine();
}

void ExtensionCatalog::loadFromDisk(Date now)
{
    try {
        m_paths.prepare();
    } catch (const Error<FileError>& error) {
        qCCritical(lifecycle, "Extension catalog initialization failed: %s", error.what());
    }
    m_snapshot = {};
    m_firstQuarantineEnd = Date::max();
    const auto take = [&](const QString& rootPath, const QByteArray& document) {
        const auto manifest = Json::decode<ExtensionManifestV1>(document);
        ExtensionManifestValidator::validate(manifest);
        if (const auto end = m_health.quarantineEnd(manifest.id, now)) {
            m_snapshot.quarantinedExtensionIDs.insert(manifest.id);
            m_firstQuarantineEnd = std::min(m_firstQuarantineEnd, *end);
        } else {
            addCommands(m_snapshot, manifest, rootPath);
        }
    };
    const qsizetype rejectedFolders = forEachExtensionFolder(m_paths.extensionsPath, take);
    m_snapshot.rejectedManifestCount += rejectedFolders;
    m_isCurrent = true;
}

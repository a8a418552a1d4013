#pragma once

#include "Catalogs/ExtensionCommandSearch.h"
#include "Catalogs/ExtensionHealth.h"
#include "Extensions/ExtensionManifest.h"

#include <QSet>

#include <mutex>

struct ExtensionCatalogPaths {
    static ExtensionCatalogPaths applicationSupport();
    explicit ExtensionCatalogPaths(const QString& root);

    void prepare() const; // makes the Extensions folder; throws FileError

    QString extensionsPath; // one folder in it for each extension
    QString healthPath;
};

struct ExtensionRuntimeCommand : SearchableExtensionCommand {
    ExtensionRuntimeCommand(
        const QString& ownerID, const QString& ownerName, const ScriptCommandManifest& declared, const QString& folder);

    QString extensionID;
    ScriptCommandManifest command;
    QString rootPath; // resolved
};

// What one look into the Extensions folder found.
struct ExtensionCatalogSnapshot {
    QList<ExtensionRuntimeCommand> commands;
    qsizetype rejectedManifestCount = 0; // extensions, and single commands of others
    QSet<QString> quarantinedExtensionIDs; // their commands are left out

    QList<ExtensionCommandSearchMatch> search(const QString& query, qsizetype limit) const;
};

// The user's script extensions and their health. Making it touches no file; its calls block, and never throw.
class ExtensionCatalog {
public:
    explicit ExtensionCatalog(const ExtensionCatalogPaths& paths);

    const ExtensionCatalogPaths& paths() const { return m_paths; }

    // Looks at the disk the first time, after a change of health, and when a quarantine has run out.
    ExtensionCatalogSnapshot snapshot(Date now = currentDate());
    ExtensionCatalogSnapshot reload(Date now = currentDate());
    // Still knows those of an extension that was quarantined since the last look.
    std::optional<ExtensionRuntimeCommand> command(const CommandID& id, Date now = currentDate());

    bool isQuarantined(const QString& extensionID, Date now = currentDate());
    void recordSuccess(const QString& extensionID);
    bool recordFailure(const QString& extensionID, const QString& reason, Date now = currentDate());
    void clearQuarantine();

private:
    void loadFromDisk(Date now);

    const ExtensionCatalogPaths m_paths;
    std::mutex m_mutex;
    ExtensionHealth m_health;
    ExtensionCatalogSnapshot m_snapshot;
    bool m_isCurrent = false;
    Date m_firstQuarantineEnd = Date::max(); // of those that the snapshot leaves out
};

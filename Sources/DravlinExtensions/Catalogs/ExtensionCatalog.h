#pragma once

#include "Catalogs/ExtensionCommandSearch.h"
#include "Catalogs/QuarantiningCatalog.h"
#include "Extensions/ExtensionManifest.h"

#include <QSet>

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
    QStringList leftOut; // extensions, and single commands of others, each with the reason
    QSet<QString> quarantinedExtensionIDs; // their commands are left out

    QList<ExtensionCommandSearchMatch> search(const QString& query, qsizetype limit,
        LauncherTextRanker::Letters letters = LauncherTextRanker::Letters::inOrder) const;
};

// The user's script extensions and their health.
class ExtensionCatalog : public QuarantiningCatalog<ExtensionCatalogSnapshot> {
public:
    explicit ExtensionCatalog(const ExtensionCatalogPaths& paths); // makes its folder, or throws FileError

    const ExtensionCatalogPaths& paths() const { return m_paths; }

private:
    ExtensionCatalogSnapshot discover(Date now) override;

    const ExtensionCatalogPaths m_paths;
};

#pragma once

#include "Catalogs/ExtensionCommandSearch.h"
#include "Catalogs/SDKExtensionPackageVerifier.h"

#include <QSet>

// One JavaScript extension, as the user manages it.
struct SDKExtensionSummary {
    QString id;
    QString name;
    QString version;
    qsizetype commandCount = 0;
    bool isEnabled = true;
    bool isQuarantined = false;
    QString rootPath; // resolved
    std::optional<SDKExtensionPublisherDescriptor> publisher = std::nullopt; // of one from a signed package
    bool isPublisherTrusted = true; // also where there is none
    bool hasIntegrityIssue = false; // it is no longer what its publisher signed

    bool isSignedPackage() const { return publisher.has_value(); }
    bool isBlocked() const { return hasIntegrityIssue || !isPublisherTrusted; }
    bool mayRun() const { return isEnabled && !isQuarantined && !isBlocked(); }
    bool operator==(const SDKExtensionSummary&) const = default;
};

struct SDKExtensionRuntimeCommand : SearchableExtensionCommand {
    SDKExtensionRuntimeCommand(
        const ExtensionSDKManifestV1& manifest, const ExtensionSDKCommandManifest& declared, const QString& folder);

    QString extensionID;
    ExtensionSDKCommandManifest command;
    QString rootPath; // resolved
};

// What one look into the SDK folder found.
struct SDKExtensionCatalogSnapshot {
    QList<SDKExtensionRuntimeCommand> commands; // of those extensions that may run
    QList<SDKExtensionSummary> extensions; // by name
    QStringList leftOut; // each with the reason
    QSet<QString> quarantinedExtensionIDs;

    QList<ExtensionCommandSearchMatch> search(const QString& query, qsizetype limit,
        LauncherTextRanker::Letters letters = LauncherTextRanker::Letters::inOrder) const;
    std::optional<SDKExtensionSummary> extension(const QString& id) const;
};

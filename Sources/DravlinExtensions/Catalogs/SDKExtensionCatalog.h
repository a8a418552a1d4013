#pragma once

#include "Catalogs/QuarantiningCatalog.h"
#include "Catalogs/SDKExtensionRecords.h"
#include "Catalogs/SDKExtensionSnapshot.h"
#include "Catalogs/SavedDocument.h"

class SDKExtensionImport;

struct SDKExtensionCatalogPaths {
    static SDKExtensionCatalogPaths applicationSupport();
    explicit SDKExtensionCatalogPaths(const QString& root);

    void prepare() const; // makes the SDK folder; throws FileError

    QString sdkExtensionsPath; // one folder in it for each extension
    QString healthPath;
    QString settingsPath;
    QString publisherTrustPath;
    QString signedOriginsPath;
};

// The user's JavaScript extensions: which are installed, who signed them, and which of them may run. A change that
// can't be saved doesn't hold, but for one of health.
class SDKExtensionCatalog : public QuarantiningCatalog<SDKExtensionCatalogSnapshot> {
public:
    explicit SDKExtensionCatalog(const SDKExtensionCatalogPaths& paths); // makes its folder, or throws FileError

    const SDKExtensionCatalogPaths& paths() const { return m_paths; }

    // False when there is no such extension, or when that can't be saved.
    bool setEnabled(const QString& extensionID, bool enabled);
    using QuarantiningCatalog::clearQuarantine;
    bool clearQuarantine(const QString& extensionID); // false if nothing is known of its health

    // False when what this command runs was changed behind its publisher's back. The last look at the disk may be old.
    bool isAsSigned(const CommandID& commandID);

    bool isPublisherTrusted(const SDKExtensionPublisherDescriptor& publisher);
    // Throws publisherKeyMismatch for whoever signs as a trusted publisher with another key: no user should be asked.
    void refuseImpostor(const SDKExtensionPublisherDescriptor& publisher);
    // Both throw SDKExtensionSignedPackageError. Trusting another key of a known publisher takes a revocation first.
    void trustPublisher(const SDKExtensionPublisherDescriptor& publisher, Date now = currentDate());
    bool revokePublisherTrust(const QString& publisherID); // false if there was none

    // Installs what a folder holds. Throws SDKExtensionImportError, and FileError for what is missing or can't be read.
    SDKExtensionSummary importExtension(const QString& folder);

    // Throws SDKExtensionSignedPackageError, and FileError likewise.
    SDKExtensionPackageInspection inspectSignedPackage(const QString& package) const;
    // Installs it if its publisher is trusted. Throws the errors of both.
    SDKExtensionSummary importSignedPackage(const QString& package);

protected:
    SDKExtensionSummary installPackage(const SDKExtensionPackageInspection& package);

private:
    using Accepts = bool (*)(const SDKExtensionSummary&);

    // All of these are called with the lock held.
    bool saveEnabled(const QString& extensionID, bool enabled);
    SDKExtensionCatalogSnapshot discover(Date now) override;
    SDKExtensionSummary summarize(const ExtensionSDKManifestV1& manifest, const QString& rootPath, Date now);
    bool isTrusted(const SDKExtensionPublisherDescriptor& publisher);
    void requireKnownKey(const SDKExtensionPublisherDescriptor& publisher);
    void replaceTrust(const SDKExtensionPublisherTrustDocument& changed);
    void stage(SDKExtensionImport& extension);
    SDKExtensionSummary install(SDKExtensionImport& extension, Accepts accepts);
    QString destinationOf(const SDKExtensionImport& extension) const;

    const SDKExtensionCatalogPaths m_paths;
    SavedDocument<SDKExtensionSettingsDocument> m_settings;
    SavedDocument<SDKExtensionPublisherTrustDocument> m_publisherTrust;
    SavedDocument<SDKExtensionSignedOriginDocument> m_signedOrigins;
};

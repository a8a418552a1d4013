#pragma once

#include "Base/Error.h"
#include "SDK/ExtensionSDKManifest.h"

enum class SDKExtensionImportError {
    invalidSource,
    invalidManifest,
    invalidEntrypoint,
    duplicateExtension,
    installFailed
};
QString describe(const Error<SDKExtensionImportError>& error);

// Throws invalidEntrypoint unless all that the manifest's commands run are files of the folder, neither links nor too
// large.
void requireEntrypoints(const ExtensionSDKManifestV1& manifest, const QString& folder);

// A JavaScript extension on its way from a folder of somebody's into the folder of those that are installed.
class SDKExtensionImport {
public:
    // Throws invalidSource or invalidManifest, and FileError for what is missing or can't be read.
    explicit SDKExtensionImport(const QString& source);
    ~SDKExtensionImport(); // nothing stays of one that was not installed
    Q_DISABLE_COPY_MOVE(SDKExtensionImport)

    const ExtensionSDKManifestV1& manifest() const { return m_manifest; }

    // Copies the manifest and what its commands run, and nothing else. Throws invalidEntrypoint or installFailed.
    void stage(const QString& installedExtensions);
    // All at once, to a path in the same folder. Throws installFailed.
    void install(const QString& destination);

private:
    const QString m_source;
    QByteArray m_document;
    ExtensionSDKManifestV1 m_manifest;
    QString m_staging;
};

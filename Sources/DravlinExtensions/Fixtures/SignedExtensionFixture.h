#pragma once

#include "Gallery/ExtensionSDKGallery.h"
#include "SDK/ExtensionSDKManifest.h"

// A JavaScript extension as its publisher signed it.
struct SignedExtension {
    ExtensionSDKPackageManifestV1 package;
    QList<std::pair<QString, QByteArray>> files; // with their paths below the payload folder

    ExtensionSDKGalleryEnvelopeV1 envelope() const; // as the gallery serves it
};

// Somebody who signs extensions with a key that exists only in this run.
class FixturePublisher {
public:
    FixturePublisher(const QString& id, const QString& name);

    const ExtensionSDKPublisherIdentityV1& identity() const { return m_identity; }
    // All commands of the manifest run the one script.
    SignedExtension sign(const ExtensionSDKManifestV1& manifest, const QByteArray& script) const;

private:
    ExtensionSDKPublisherIdentityV1 m_identity;
    QByteArray m_privateKey;
};

// What the gallery would list for that extension. Its envelope is to have these contents.
ExtensionSDKGalleryEntryV1 galleryEntry(
    const ExtensionSDKManifestV1& manifest, const FixturePublisher& publisher, const QByteArray& envelope);

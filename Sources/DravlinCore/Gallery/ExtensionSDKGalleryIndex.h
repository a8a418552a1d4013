#pragma once

#include "SDK/ExtensionSDKPackageManifest.h"

// Where the envelope of a release is, and what it must be.
struct ExtensionSDKGalleryArtifactV1 {
    QString url;
    qint64 sizeBytes = 0;
    QString sha256; // in lower-case digits

    static constexpr auto jsonFields()
    {
        using Self = ExtensionSDKGalleryArtifactV1;
        return std::tuple(Json::Field("url", &Self::url), Json::Field("sizeBytes", &Self::sizeBytes),
            Json::Field("sha256", &Self::sha256));
    }
    bool operator==(const ExtensionSDKGalleryArtifactV1&) const = default;
};

// One release on offer.
struct ExtensionSDKGalleryEntryV1 {
    QString id;
    QString name;
    QString version;
    QString summary;
    ExtensionSDKPublisherIdentityV1 publisher;
    qint64 minimumDravlinBuild = 0;
    ExtensionSDKGalleryArtifactV1 artifact;

    static constexpr auto jsonFields()
    {
        using Self = ExtensionSDKGalleryEntryV1;
        return std::tuple(Json::Field("id", &Self::id), Json::Field("name", &Self::name),
            Json::Field("version", &Self::version), Json::Field("summary", &Self::summary),
            Json::Field("publisher", &Self::publisher), Json::Field("minimumDravlinBuild", &Self::minimumDravlinBuild),
            Json::Field("artifact", &Self::artifact));
    }
    bool operator==(const ExtensionSDKGalleryEntryV1&) const = default;
};

// The document that lists what the gallery offers. ExtensionSDKGalleryV1 has its rules.
struct ExtensionSDKGalleryIndexV1 {
    qint64 schemaVersion = 1;
    QList<ExtensionSDKGalleryEntryV1> entries;

    static constexpr auto jsonFields()
    {
        using Self = ExtensionSDKGalleryIndexV1;
        return std::tuple(Json::Field("schemaVersion", &Self::schemaVersion), Json::Field("entries", &Self::entries));
    }
    bool operator==(const ExtensionSDKGalleryIndexV1&) const = default;
};

#pragma once

#include "SDK/ExtensionSDKPackageManifest.h"

struct ExtensionSDKGalleryPayloadFileV1 {
    QString path; // as the package's statement lists it
    QString base64;

    static constexpr auto jsonFields()
    {
        using Self = ExtensionSDKGalleryPayloadFileV1;
        return std::tuple(Json::Field("path", &Self::path), Json::Field("base64", &Self::base64));
    }
    bool operator==(const ExtensionSDKGalleryPayloadFileV1&) const = default;
};

// A whole signed package in one document, which is what the gallery serves. ExtensionSDKGalleryV1 has its rules.
struct ExtensionSDKGalleryEnvelopeV1 {
    qint64 formatVersion = 1;
    ExtensionSDKPackageManifestV1 package;
    QList<ExtensionSDKGalleryPayloadFileV1> payload;

    static constexpr auto jsonFields()
    {
        using Self = ExtensionSDKGalleryEnvelopeV1;
        return std::tuple(Json::Field("formatVersion", &Self::formatVersion), Json::Field("package", &Self::package),
            Json::Field("payload", &Self::payload));
    }
    bool operator==(const ExtensionSDKGalleryEnvelopeV1&) const = default;
};

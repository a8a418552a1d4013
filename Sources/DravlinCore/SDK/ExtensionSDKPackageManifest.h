#pragma once

#include "Json/JsonCoding.h"

// Who signs a package, and with which key.
struct ExtensionSDKPublisherIdentityV1 {
    QString id;
    QString name;
    QString publicKeyBase64; // the raw Ed25519 key

    static constexpr auto jsonFields()
    {
        using Self = ExtensionSDKPublisherIdentityV1;
        return std::tuple(Json::Field("id", &Self::id), Json::Field("name", &Self::name),
            Json::Field("publicKeyBase64", &Self::publicKeyBase64));
    }
    bool operator==(const ExtensionSDKPublisherIdentityV1&) const = default;
};

struct ExtensionSDKPackageFileV1 {
    QString path; // below the payload folder
    qint64 byteCount = 0;
    QString sha256; // in lower-case digits

    static constexpr auto jsonFields()
    {
        using Self = ExtensionSDKPackageFileV1;
        return std::tuple(Json::Field("path", &Self::path), Json::Field("byteCount", &Self::byteCount),
            Json::Field("sha256", &Self::sha256));
    }
    bool operator==(const ExtensionSDKPackageFileV1&) const = default;
};

// What the publisher signs.
struct ExtensionSDKPackageStatementV1 {
    qint64 formatVersion = 1;
    QString extensionID;
    QString extensionVersion;
    ExtensionSDKPublisherIdentityV1 publisher;
    QList<ExtensionSDKPackageFileV1> files;

    static constexpr auto jsonFields()
    {
        using Self = ExtensionSDKPackageStatementV1;
        return std::tuple(Json::Field("formatVersion", &Self::formatVersion),
            Json::Field("extensionID", &Self::extensionID), Json::Field("extensionVersion", &Self::extensionVersion),
            Json::Field("publisher", &Self::publisher), Json::Field("files", &Self::files));
    }
    bool operator==(const ExtensionSDKPackageStatementV1&) const = default;
};

// The "package.json" of a signed package. ExtensionSDKPackageV1 has its rules.
struct ExtensionSDKPackageManifestV1 {
    ExtensionSDKPackageStatementV1 statement;
    QString signatureAlgorithm;
    QString signatureBase64;

    static constexpr auto jsonFields()
    {
        using Self = ExtensionSDKPackageManifestV1;
        return std::tuple(Json::Field("statement", &Self::statement),
            Json::Field("signatureAlgorithm", &Self::signatureAlgorithm),
            Json::Field("signatureBase64", &Self::signatureBase64));
    }
    bool operator==(const ExtensionSDKPackageManifestV1&) const = default;
};

#pragma once

#include "Base/Error.h"
#include "SDK/ExtensionSDKManifest.h"
#include "SDK/ExtensionSDKPackageManifest.h"

enum class SDKExtensionSignedPackageError {
    invalidPackage,
    invalidSignature,
    payloadMismatch,
    publisherNotTrusted,
    publisherKeyMismatch,
    integrityMismatch,
    trustStoreFull,
    trustStoreWriteFailed
};
QString describe(const Error<SDKExtensionSignedPackageError>& error);

struct SDKExtensionPublisherDescriptor {
    QString id;
    QString name;
    QString publicKeyBase64;
    QString fingerprint; // the digest of the key, in 64 digits

    static constexpr auto jsonFields()
    {
        using Self = SDKExtensionPublisherDescriptor;
        return std::tuple(Json::Field("id", &Self::id), Json::Field("name", &Self::name),
            Json::Field("publicKeyBase64", &Self::publicKeyBase64), Json::Field("fingerprint", &Self::fingerprint));
    }
    bool operator==(const SDKExtensionPublisherDescriptor&) const = default;
};

// A signed package that is what its publisher made.
struct SDKExtensionPackageInspection {
    QString packagePath; // both resolved
    QString payloadPath;
    ExtensionSDKManifestV1 manifest;
    SDKExtensionPublisherDescriptor publisher;
    QList<ExtensionSDKPackageFileV1> packageFiles; // in the order in which they were signed

    bool operator==(const SDKExtensionPackageInspection&) const = default;
};

namespace SDKExtensionPackageVerifier {

// Throws SDKExtensionSignedPackageError, and FileError for what is missing or can't be read.
SDKExtensionPackageInspection inspect(const QString& packagePath);

// Whether each of these files lies there unchanged. Others may lie beside them.
bool contentMatches(const QList<ExtensionSDKPackageFileV1>& files, const QString& folder);

// For people to compare: "0123 4567 …"
QString fingerprintDisplay(const QString& fingerprint);

}

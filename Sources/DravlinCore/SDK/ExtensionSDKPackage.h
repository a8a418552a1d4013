#pragma once

#include "SDK/ExtensionSDKPackageManifest.h"

enum class ExtensionSDKPackageValidationError {
    unsupportedFormat, // carries the version
    invalidExtensionID,
    invalidExtensionVersion,
    invalidPublisherID,
    invalidPublisherName,
    invalidPublicKey,
    invalidSignatureAlgorithm,
    invalidSignature,
    invalidFileCount,
    invalidFilePath,
    duplicateFilePath,
    invalidFileSize,
    invalidDigest,
    missingManifest
};

// A signed package is a folder with a "package.json" and the files of one JavaScript extension below "payload".
namespace ExtensionSDKPackageV1 {

inline constexpr QLatin1StringView packageManifestFilename("package.json");
inline constexpr QLatin1StringView payloadDirectoryName("payload");
inline constexpr QLatin1StringView signatureAlgorithm("ed25519");
inline constexpr qint64 maximumPackageManifestBytes = 256 * 1024;
inline constexpr qsizetype maximumPackageFiles = 65;
inline constexpr qint64 maximumPackageBytes = 64 * 1024 * 1024;
inline constexpr qsizetype maximumPublisherIDBytes = 120;
inline constexpr qsizetype maximumPublisherNameBytes = 512;

// Throws the first rule that is broken, as an ExtensionSDKPackageValidationError. Whether the signature is the
// publisher's, and the files are those that it covers, is for whoever reads the package.
void validate(const ExtensionSDKPackageManifestV1& manifest);

// By the code points of their paths in composed form.
QList<ExtensionSDKPackageFileV1> inSigningOrder(QList<ExtensionSDKPackageFileV1> files);
// The bytes that are signed. They don't depend on the order in which the files are listed.
QByteArray canonicalSigningData(ExtensionSDKPackageStatementV1 statement);

bool isPublicKey(const QString& base64);

}

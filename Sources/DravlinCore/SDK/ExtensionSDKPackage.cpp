#include "SDK/ExtensionSDKPackage.h"

#include "Base/Base64.h"
#include "Base/Ed25519.h"
#include "Base/SHA256.h"
#include "Extensions/ExtensionManifestValidator.h"
#include "Text/BoundedText.h"
#include "Text/CanonicalText.h"
#include "Text/Identifier.h"

#include <QSet>

using namespace Qt::StringLiterals;
using enum ExtensionSDKPackageValidationError;

namespace {

constexpr qint64 maximumFileBytes = 1024 * 1024;

bool isBase64Of(qsizetype size, const QString& text)
{
    const auto decoded = decodeBase64(text.toUtf8());
    return decoded && decoded->size() == size;
}

void validate(const QList<ExtensionSDKPackageFileV1>& files)
{
    QSet<QString> seen;
    qint64 total = 0;
    for (const ExtensionSDKPackageFileV1& file : files) {
        require(ExtensionManifestValidator::isSafeRelativePath(file.path), invalidFilePath);
        const QString path = CanonicalText::composed(file.path);
        require(!seen.contains(path), duplicateFilePath);
        seen.insert(path);
        require(file.byteCount >= 0 && file.byteCount <= maximumFileBytes, invalidFileSize);
        total += file.byteCount;
        require(total <= ExtensionSDKPackageV1::maximumPackageBytes, invalidFileSize);
        require(SHA256::isHex(file.sha256), invalidDigest);
    }
    require(seen.contains(u"manifest.json"_s), missingManifest);
}

}

void ExtensionSDKPackageV1::validate(const ExtensionSDKPackageManifestV1& manifest)
{
    const ExtensionSDKPackageStatementV1& statement = manifest.statement;
    require(statement.formatVersion == 1, unsupportedFormat, {statement.formatVersion});
    require(isIdentifier(statement.extensionID, 120), invalidExtensionID);
    require(isBoundedText(statement.extensionVersion, 128), invalidExtensionVersion);
    require(isIdentifier(statement.publisher.id, maximumPublisherIDBytes), invalidPublisherID);
    require(isBoundedText(statement.publisher.name, maximumPublisherNameBytes), invalidPublisherName);
    require(isPublicKey(statement.publisher.publicKeyBase64), invalidPublicKey);
    require(manifest.signatureAlgorithm == signatureAlgorithm, invalidSignatureAlgorithm);
    require(isBase64Of(Ed25519::signatureBytes, manifest.signatureBase64), invalidSignature);
    require(!statement.files.isEmpty() && statement.files.size() <= maximumPackageFiles, invalidFileCount);
    ::validate(statement.files);
}

QList<ExtensionSDKPackageFileV1> ExtensionSDKPackageV1::inSigningOrder(QList<ExtensionSDKPackageFileV1> files)
{
    std::ranges::stable_sort(
        files, [](const auto& left, const auto& right) { return CanonicalText::compare(left.path, right.path) < 0; });
    return files;
}

QByteArray ExtensionSDKPackageV1::canonicalSigningData(ExtensionSDKPackageStatementV1 statement)
{
    statement.files = inSigningOrder(statement.files);
    return Json::encode(statement);
}

bool ExtensionSDKPackageV1::isPublicKey(const QString& base64) { return isBase64Of(Ed25519::publicKeyBytes, base64); }

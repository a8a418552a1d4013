#include "Gallery/ExtensionSDKGallery.h"

#include "Base/Base64.h"
#include "Base/SHA256.h"
#include "Extensions/ExtensionManifestValidator.h"
#include "SDK/ExtensionSDKPackage.h"
#include "Text/BoundedText.h"
#include "Text/CanonicalText.h"
#include "Text/Identifier.h"

#include <QSet>

using namespace Qt::StringLiterals;
using enum ExtensionSDKGalleryValidationError;

namespace {

constexpr qsizetype maximumIdentifierBytes = ExtensionSDKPackageV1::maximumPublisherIDBytes;
constexpr qsizetype maximumVersionBytes = 128;

bool isValidPublisher(const ExtensionSDKPublisherIdentityV1& publisher)
{
    return isIdentifier(publisher.id, maximumIdentifierBytes)
        && isBoundedText(publisher.name, ExtensionSDKGalleryV1::maximumNameBytes)
        && ExtensionSDKPackageV1::isPublicKey(publisher.publicKeyBase64);
}

bool isSafeArtifactURL(const QString& text)
{
    const auto url = fits(text, ExtensionSDKGalleryV1::maximumURLBytes) ? Address::parse(text) : std::nullopt;
    return url && ExtensionSDKGalleryV1::isSafeHTTPSURL(*url);
}

void validate(const ExtensionSDKGalleryArtifactV1& artifact)
{
    require(isSafeArtifactURL(artifact.url), invalidArtifactURL);
    require(artifact.sizeBytes >= 1 && artifact.sizeBytes <= ExtensionSDKGalleryV1::maximumArtifactBytes,
        invalidArtifactSize);
    require(SHA256::isHex(artifact.sha256), invalidArtifactDigest);
}

}

void ExtensionSDKGalleryV1::validate(const ExtensionSDKGalleryIndexV1& index)
{
    require(index.schemaVersion == schemaVersion, unsupportedSchema, {index.schemaVersion});
    require(index.entries.size() <= maximumEntries, tooManyEntries);
    QSet<QString> seen;
    for (const ExtensionSDKGalleryEntryV1& entry : index.entries) {
        require(isIdentifier(entry.id, maximumIdentifierBytes), invalidEntryID);
        require(!seen.contains(entry.id), duplicateEntryID);
        seen.insert(entry.id);
        require(isBoundedText(entry.name, maximumNameBytes), invalidName);
        require(isBoundedText(entry.version, maximumVersionBytes), invalidVersion);
        require(fits(entry.summary, maximumSummaryBytes), invalidSummary);
        require(isValidPublisher(entry.publisher), invalidPublisher);
        require(entry.minimumDravlinBuild >= 1, invalidMinimumBuild);
        ::validate(entry.artifact);
    }
}

void ExtensionSDKGalleryV1::validate(const ExtensionSDKGalleryEnvelopeV1& envelope)
{
    require(envelope.formatVersion == envelopeFormatVersion, unsupportedEnvelope, {envelope.formatVersion});
    try {
        ExtensionSDKPackageV1::validate(envelope.package);
    } catch (const Error<ExtensionSDKPackageValidationError>&) {
        throw Error(payloadInventoryMismatch);
    }
    const QList<ExtensionSDKPackageFileV1>& files = envelope.package.statement.files;
    require(envelope.payload.size() == files.size(), payloadCount);
    QMap<QString, qint64> listedSizes;
    for (const ExtensionSDKPackageFileV1& file : files)
        listedSizes.insert(CanonicalText::composed(file.path), file.byteCount);

    QSet<QString> seen;
    qint64 total = 0;
    for (const ExtensionSDKGalleryPayloadFileV1& file : envelope.payload) {
        require(ExtensionManifestValidator::isSafeRelativePath(file.path), payloadPath);
        const QString path = CanonicalText::composed(file.path);
        require(!seen.contains(path), duplicatePayloadPath);
        seen.insert(path);
        require(listedSizes.contains(path), payloadInventoryMismatch);
        const auto contents = decodeBase64(file.base64.toUtf8());
        require(contents.has_value(), payloadEncoding);
        total += contents->size();
        require(contents->size() == listedSizes.value(path) && total <= maximumArtifactBytes, payloadSizeMismatch);
    }
}

bool ExtensionSDKGalleryV1::isSafeHTTPSURL(const Address& url)
{
    return url.isPlainHTTPS() && !url.components().fragment;
}

bool ExtensionSDKGalleryV1::sameOrigin(const Address& left, const Address& right) { return left.hasOriginOf(right); }

#include "SelfChecks/Modes.h"

#include "Base/Files.h"
#include "Base/Publisher.h"
#include "Base/SHA256.h"
#include "Catalogs/SDKExtensionCatalog.h"
#include "Fixtures/SDKExtensionFixture.h"
#include "Packages/SDKExtensionGalleryMaterializer.h"
#include "SelfChecks/Fixtures.h"

#include <QFileInfo>

using namespace Qt::StringLiterals;

namespace {

enum class M9ExtensionGalleryAcceptanceError {
    indexPolicyFailed,
    artifactVerificationFailed,
    reviewFailed,
    untrustedPublisherWasAccepted,
    installFailed,
    unsafeOriginAccepted,
    tamperedArtifactAccepted,
    identityMismatchAccepted,
    invalidEnvelopeAccepted
};
using enum M9ExtensionGalleryAcceptanceError;

bool isOfficial(const QString& text)
{
    const auto url = Address::parse(text);
    return url && ExtensionSDKGalleryV1::isSafeHTTPSURL(*url)
        && ExtensionSDKGalleryV1::sameOrigin(*url, SDKExtensionGalleryClient::officialIndexURL())
        && url->components().host->compare(Publisher::distributionHost, Qt::CaseInsensitive) == 0;
}

// Runs work that must not fail, whatever its own error would be.
template <typename Work>
auto expect(M9ExtensionGalleryAcceptanceError otherwise, Work work)
{
    try {
        return work();
    } catch (const std::exception&) {
        throw Error(otherwise);
    }
}

// An envelope in the staging folder, as if it had been downloaded.
SDKExtensionGalleryDownload stage(const QString& path, const QByteArray& envelope, ExtensionSDKGalleryEntryV1 entry)
{
    Files::write(path, envelope);
    entry.artifact.sizeBytes = envelope.size();
    entry.artifact.sha256 = SHA256::hex(envelope);
    return {entry, path};
}

void installReviewed(const SDKExtensionGalleryDownload& download, SDKExtensionCatalog& catalog)
{
    const ExtensionSDKGalleryEntryV1& entry = download.entry;
    const SDKExtensionGalleryReview review =
        expect(reviewFailed, [&] { return SDKExtensionGalleryMaterializer::prepareReview(download); });
    const SDKExtensionPackageInspection& inspection = review.inspection;
    require(inspection.manifest.id == entry.id && inspection.manifest.version == entry.version, reviewFailed);
    require(isRefused(SDKExtensionSignedPackageError::publisherNotTrusted,
                [&] { catalog.importSignedPackage(inspection.packagePath); }),
        untrustedPublisherWasAccepted);
    catalog.trustPublisher(inspection.publisher);
    const SDKExtensionSummary installed = catalog.importSignedPackage(inspection.packagePath);
    require(installed.id == entry.id && installed.isSignedPackage() && installed.isPublisherTrusted
            && !installed.hasIntegrityIssue,
        installFailed);
}

bool isReviewRefused(SDKExtensionGalleryMaterializeError refusal, const SDKExtensionGalleryDownload& download)
{
    return isRefused(refusal, [&download] { SDKExtensionGalleryMaterializer::prepareReview(download); });
}

void refuseHostileVariants(const SDKExtensionGalleryDownload& download, ExtensionSDKGalleryEnvelopeV1 envelope)
{
    const Address elsewhere = Address::parse(u"https://gallery.example/extension.json"_s).value();
    require(!ExtensionSDKGalleryV1::sameOrigin(SDKExtensionGalleryClient::officialIndexURL(), elsewhere),
        unsafeOriginAccepted);

    const QString folder = QFileInfo(download.filePath).path();
    const QString tampered = folder + "/tampered.json"_L1;
    Files::write(tampered, Json::encode(envelope) + 'x');
    require(isRefused(SDKExtensionGalleryClientError::artifactSizeMismatch,
                [&] { SDKExtensionGalleryClient::verifyArtifactFile(tampered, download.entry); }),
        tamperedArtifactAccepted);

    SDKExtensionGalleryDownload spoofed = download;
    spoofed.entry.publisher.name = u"Spoofed Gallery Name"_s;
    require(isReviewRefused(SDKExtensionGalleryMaterializeError::galleryIdentityMismatch, spoofed),
        identityMismatchAccepted);

    envelope.payload.first().base64 = QString::fromLatin1(QByteArray("invalid").toBase64());
    const SDKExtensionGalleryDownload invalid =
        stage(folder + "/invalid-envelope.json"_L1, Json::encode(envelope), download.entry);
    require(isReviewRefused(SDKExtensionGalleryMaterializeError::invalidEnvelope, invalid), invalidEnvelopeAccepted);
}

QString run()
{
    const FixtureFolder root = FixtureFolder::temporary(u"dravlin-m9-gallery-"_s);
    const QString staging = root.pathOf(u"Gallery Staging"_s);
    Files::createFolder(staging);
    SDKExtensionCatalog catalog{SDKExtensionCatalogPaths(root.path())};

    const FixturePublisher publisher(u"com.quenzel.publisher.gallery-acceptance"_s, u"Gallery Acceptance Publisher"_s);
    const ExtensionSDKManifestV1 manifest =
        fixtureManifest(u"com.quenzel.sdk.gallery-acceptance"_s, u"Gallery Acceptance Extension"_s, u"hello"_s);
    const ExtensionSDKGalleryEnvelopeV1 envelope = publisher.sign(manifest, fixtureHandler("gallery ok")).envelope();
    const QByteArray document = Json::encode(envelope);
    const ExtensionSDKGalleryEntryV1 entry = galleryEntry(manifest, publisher, document);
    ExtensionSDKGalleryV1::validate(ExtensionSDKGalleryIndexV1{1, {entry}});
    require(isOfficial(SDKExtensionGalleryClient::officialIndexURL().text()) && isOfficial(entry.artifact.url),
        indexPolicyFailed);

    const SDKExtensionGalleryDownload download = stage(staging + "/gallery-envelope.json"_L1, document, entry);
    expect(
        artifactVerificationFailed, [&] { SDKExtensionGalleryClient::verifyArtifactFile(download.filePath, entry); });
    installReviewed(download, catalog);
    refuseHostileVariants(download, envelope);
    return u"reviewed=1 installed=1 rejected=4; explicit-only same-origin download + signed review/install PASS."_s;
}

}

// From the gallery's listing to the installed extension, without asking any server.
const SelfCheckMode m9ExtensionGalleryAcceptance{"M9 extension Gallery smoke"_L1, run};

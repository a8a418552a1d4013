#include "SelfChecks/Modes.h"

#include "Base/Base64.h"
#include "Base/Files.h"
#include "Catalogs/SDKExtensionCatalog.h"
#include "Fixtures/SDKExtensionFixture.h"
#include "SelfChecks/Fixtures.h"

using namespace Qt::StringLiterals;

namespace {

enum class M9SignedPackageTrustAcceptanceError {
    signatureVerificationFailed,
    untrustedPublisherWasAccepted,
    trustPersistenceFailed,
    signedImportFailed,
    tamperWasNotBlocked,
    revokedPublisherWasNotBlocked,
    invalidPackageWasAccepted,
    publisherKeyMismatchWasAccepted
};
using enum M9SignedPackageTrustAcceptanceError;
using enum SDKExtensionSignedPackageError;

const QString signedID = u"com.quenzel.sdk.signed"_s;
const QByteArray handler = fixtureHandler("signed ok");

SignedExtension signedBy(const FixturePublisher& publisher, const QString& id)
{
    ExtensionSDKManifestV1 manifest = fixtureManifest(id, u"Signed Acceptance Extension"_s, u"hello"_s);
    manifest.commands.first().title = u"Signed Hello"_s;
    return publisher.sign(manifest, handler);
}

// Which extension stands in the catalog, and whether it may run.
bool isListed(const SDKExtensionCatalogSnapshot& snapshot, bool isTrusted, bool isIntact)
{
    const auto extension = snapshot.extension(signedID);
    return extension && extension->isSignedPackage() && extension->isPublisherTrusted == isTrusted
        && extension->hasIntegrityIssue != isIntact && hasCommandOf(snapshot, signedID) == (isTrusted && isIntact);
}

// Gives the publisher as the package names it, who is trusted from now on.
SDKExtensionPublisherDescriptor checkFirstImport(const SDKExtensionCatalogPaths& paths, const QString& package)
{
    SDKExtensionCatalog catalog(paths);
    const SDKExtensionPackageInspection inspection = catalog.inspectSignedPackage(package);
    require(inspection.manifest.id == signedID && inspection.publisher.fingerprint.size() == 64,
        signatureVerificationFailed);
    require(
        isRefused(publisherNotTrusted, [&] { catalog.importSignedPackage(package); }), untrustedPublisherWasAccepted);

    catalog.trustPublisher(inspection.publisher);
    require(catalog.isPublisherTrusted(inspection.publisher), trustPersistenceFailed);
    const SDKExtensionSummary installed = catalog.importSignedPackage(package);
    require(installed.id == signedID && installed.isSignedPackage() && !installed.isBlocked(), signedImportFailed);
    return inspection.publisher;
}

void checkInstalledFiles(SDKExtensionCatalog& catalog)
{
    const QString script = u"%1/%2/main.mjs"_s.arg(catalog.paths().sdkExtensionsPath, signedID);
    Files::write(script, "globalThis.__dravlinHandle = function() { return { hacked: true }; };");
    require(isListed(catalog.reload(), true, false), tamperWasNotBlocked);
    Files::write(script, handler);
    require(isListed(catalog.reload(), true, true), tamperWasNotBlocked);
}

void checkRefusals(SDKExtensionCatalog& catalog, const FixtureFolder& root, const FixturePublisher& publisher)
{
    const QString tampered = root.pathOf(u"tampered.dravlinext"_s);
    writePackage(tampered, signedBy(publisher, signedID));
    Files::write(tampered + "/payload/main.mjs"_L1, "tampered");
    require(isRefused(payloadMismatch, [&] { catalog.inspectSignedPackage(tampered); }), invalidPackageWasAccepted);

    SignedExtension corrupt = signedBy(publisher, u"com.quenzel.sdk.bad-signature"_s);
    QByteArray signature = *decodeBase64(corrupt.package.signatureBase64.toLatin1());
    signature[0] = char(~signature[0]);
    corrupt.package.signatureBase64 = QString::fromLatin1(signature.toBase64());
    const QString badSignature = root.pathOf(u"bad-signature.dravlinext"_s);
    writePackage(badSignature, corrupt);
    require(
        isRefused(invalidSignature, [&] { catalog.inspectSignedPackage(badSignature); }), invalidPackageWasAccepted);

    const FixturePublisher impostor(publisher.identity().id, publisher.identity().name);
    const QString keyMismatch = root.pathOf(u"key-mismatch.dravlinext"_s);
    writePackage(keyMismatch, signedBy(impostor, u"com.quenzel.sdk.key-mismatch"_s));
    require(isRefused(publisherKeyMismatch, [&] { catalog.importSignedPackage(keyMismatch); }),
        publisherKeyMismatchWasAccepted);
}

QString run()
{
    const FixtureFolder root = FixtureFolder::temporary(u"dravlin-m9-signed-package-"_s);
    const SDKExtensionCatalogPaths paths(root.path());
    const FixturePublisher publisher(u"com.quenzel.publisher.acceptance"_s, u"Acceptance Publisher"_s);
    const QString package = root.pathOf(u"verified.dravlinext"_s);
    writePackage(package, signedBy(publisher, signedID));
    const SDKExtensionPublisherDescriptor trusted = checkFirstImport(paths, package);

    SDKExtensionCatalog restarted(paths); // it knows only what the first one saved
    require(isListed(restarted.reload(), true, true), trustPersistenceFailed);
    checkInstalledFiles(restarted);
    restarted.revokePublisherTrust(trusted.id);
    require(isListed(restarted.reload(), false, true), revokedPublisherWasNotBlocked);
    restarted.trustPublisher(trusted);
    checkRefusals(restarted, root, publisher);
    return u"verified=1 rejected=3 tamperBlocked=1; publisher trust + Ed25519 signature + installed integrity PASS."_s;
}

}

const SelfCheckMode m9SignedPackageTrustAcceptance{"M9 signed-package trust smoke"_L1, run};

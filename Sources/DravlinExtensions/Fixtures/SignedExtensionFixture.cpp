#include "Fixtures/SignedExtensionFixture.h"

#include "Base/Ed25519.h"
#include "Base/Publisher.h"
#include "Base/SHA256.h"
#include "SDK/ExtensionSDKPackage.h"

using namespace Qt::StringLiterals;

namespace {

QString base64(const QByteArray& bytes) { return QString::fromLatin1(bytes.toBase64()); }

}

ExtensionSDKGalleryEnvelopeV1 SignedExtension::envelope() const
{
    ExtensionSDKGalleryEnvelopeV1 envelope{1, package, {}};
    for (const auto& [path, contents] : files)
        envelope.payload.append({path, base64(contents)});
    return envelope;
}

FixturePublisher::FixturePublisher(const QString& id, const QString& name)
{
    const Ed25519::KeyPair keys = Ed25519::newKeyPair();
    m_identity = {id, name, base64(keys.publicKey)};
    m_privateKey = keys.privateKey;
}

SignedExtension FixturePublisher::sign(const ExtensionSDKManifestV1& manifest, const QByteArray& script) const
{
    SignedExtension signedExtension{
        {{1, manifest.id, manifest.version, m_identity, {}}, ExtensionSDKPackageV1::signatureAlgorithm, {}},
        {{u"manifest.json"_s, Json::encode(manifest)}, {manifest.commands.first().entrypoint, script}}};
    ExtensionSDKPackageStatementV1& statement = signedExtension.package.statement;
    for (const auto& [path, contents] : signedExtension.files)
        statement.files.append({path, contents.size(), SHA256::hex(contents)});
    signedExtension.package.signatureBase64 =
        base64(Ed25519::signature(ExtensionSDKPackageV1::canonicalSigningData(statement), m_privateKey));
    return signedExtension;
}

ExtensionSDKGalleryEntryV1 galleryEntry(
    const ExtensionSDKManifestV1& manifest, const FixturePublisher& publisher, const QByteArray& envelope)
{
    return {manifest.id, manifest.name, manifest.version, {}, publisher.identity(), 35,
        {u"https://%1/dravlin/extensions/%2.json"_s.arg(Publisher::distributionHost, manifest.id), envelope.size(),
            SHA256::hex(envelope)}};
}

#include "Catalogs/SDKExtensionPackageVerifier.h"

#include "Base/Base64.h"
#include "Base/Ed25519.h"
#include "Base/Files.h"
#include "Base/SHA256.h"
#include "SDK/ExtensionSDKPackage.h"
#include "SDK/ExtensionSDKProtocol.h"

#include <QDir>

using namespace Qt::StringLiterals;
using enum SDKExtensionSignedPackageError;

namespace {

// A link to one is none.
void requireFolder(const QFileInfo& entry)
{
    if (!entry.exists() && !entry.isSymLink())
        throw Error(FileError::notFound, {entry.filePath()});
    require(entry.isDir() && !entry.isSymLink(), invalidPackage);
}

ExtensionSDKPackageManifestV1 readPackageManifest(const QString& package)
{
    try {
        const auto manifest = Json::decode<ExtensionSDKPackageManifestV1>(Files::readBelow(package,
            ExtensionSDKPackageV1::packageManifestFilename, ExtensionSDKPackageV1::maximumPackageManifestBytes));
        ExtensionSDKPackageV1::validate(manifest);
        return manifest;
    } catch (const Error<FileError>& error) {
        if (error.kind == FileError::unreadable)
            throw;
    } catch (const AnyError&) {
    }
    throw Error(invalidPackage);
}

ExtensionSDKManifestV1 readExtensionManifest(const QString& payload)
{
    try {
        const auto manifest = Json::decode<ExtensionSDKManifestV1>(
            Files::readBelow(payload, u"manifest.json"_s, ExtensionSDKProtocolV1::maximumManifestBytes));
        ExtensionSDKProtocolV1::validate(manifest);
        return manifest;
    } catch (const AnyError&) {
        throw Error(payloadMismatch);
    }
}

// Its manifest and what it runs: nothing may be missing, and nothing may come along.
bool listsExactly(const ExtensionSDKManifestV1& manifest, const QList<ExtensionSDKPackageFileV1>& files)
{
    std::set<QString> listed, needed = manifest.entrypoints();
    needed.insert(u"manifest.json"_s);
    for (const ExtensionSDKPackageFileV1& file : files)
        listed.insert(file.path);
    return listed == needed;
}

}

QString describe(const Error<SDKExtensionSignedPackageError>& error)
{
    switch (error.kind) {
    case invalidPackage:
        return u"This signed extension package is not valid."_s;
    case invalidSignature:
        return u"The publisher signature could not be verified."_s;
    case payloadMismatch:
        return u"The signed package contents do not match its manifest."_s;
    case publisherNotTrusted:
        return u"This publisher has not been trusted on this computer."_s;
    case publisherKeyMismatch:
        return u"This publisher identifier is already trusted with a different signing key."_s;
    case integrityMismatch:
        return u"The installed extension no longer matches its signed package."_s;
    case trustStoreFull:
        return u"The trusted-publisher list has reached its safety limit."_s;
    case trustStoreWriteFailed:
        return u"Publisher trust could not be saved safely."_s;
    }
    Q_UNREACHABLE();
}

SDKExtensionPackageInspection SDKExtensionPackageVerifier::inspect(const QString& packagePath)
{
    const QFileInfo package(QDir::cleanPath(packagePath));
    requireFolder(package);
    require(package.suffix().compare("dravlinext"_L1, Qt::CaseInsensitive) == 0, invalidPackage);
    const QString root = package.canonicalFilePath();

    const auto [statement, algorithm, signature] = readPackageManifest(root);
    const auto key = decodeBase64(statement.publisher.publicKeyBase64.toLatin1());
    require(Ed25519::isSignedBy(
                *key, ExtensionSDKPackageV1::canonicalSigningData(statement), *decodeBase64(signature.toLatin1())),
        invalidSignature);

    const QString payload = root + u'/' + ExtensionSDKPackageV1::payloadDirectoryName;
    requireFolder(QFileInfo(payload));
    require(contentMatches(statement.files, payload), payloadMismatch);
    const ExtensionSDKManifestV1 manifest = readExtensionManifest(payload);
    require(manifest.id == statement.extensionID && manifest.version == statement.extensionVersion
            && listsExactly(manifest, statement.files),
        payloadMismatch);

    const ExtensionSDKPublisherIdentityV1& publisher = statement.publisher;
    return {root, payload, manifest, {publisher.id, publisher.name, publisher.publicKeyBase64, SHA256::hex(*key)},
        ExtensionSDKPackageV1::inSigningOrder(statement.files)};
}

bool SDKExtensionPackageVerifier::contentMatches(const QList<ExtensionSDKPackageFileV1>& files, const QString& folder)
{
    return std::ranges::all_of(files, [&folder](const ExtensionSDKPackageFileV1& file) {
        try {
            const QByteArray contents = Files::readBelow(folder, file.path, file.byteCount);
            return contents.size() == file.byteCount && SHA256::hex(contents) == file.sha256;
        } catch (const Error<FileError>&) {
            return false;
        }
    });
}

QString SDKExtensionPackageVerifier::fingerprintDisplay(const QString& fingerprint)
{
    QStringList groups;
    for (qsizetype start = 0; start < fingerprint.size(); start += 4)
        groups.append(fingerprint.mid(start, 4));
    return groups.join(u' ');
}

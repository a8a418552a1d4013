#include "Packages/SDKExtensionGalleryMaterializer.h"

#include "Base/Base64.h"
#include "Base/Files.h"
#include "SDK/ExtensionSDKPackage.h"

#include <QFileInfo>
#include <QTemporaryDir>

using namespace Qt::StringLiterals;
using enum SDKExtensionGalleryMaterializeError;

namespace {

ExtensionSDKGalleryEnvelopeV1 readEnvelope(const QByteArray& document)
{
    try {
        const auto envelope = Json::decode<ExtensionSDKGalleryEnvelopeV1>(document);
        ExtensionSDKGalleryV1::validate(envelope);
        return envelope;
    } catch (const AnyError& error) {
        qWarning("The gallery's envelope is not valid: %s", qUtf8Printable(error.name()));
        throw Error(invalidEnvelope);
    }
}

bool isWhatWasListed(const ExtensionSDKPackageStatementV1& statement, const ExtensionSDKGalleryEntryV1& entry)
{
    return statement.extensionID == entry.id && statement.extensionVersion == entry.version
        && statement.publisher == entry.publisher;
}

void writePackage(const QString& folder, const ExtensionSDKGalleryEnvelopeV1& envelope)
{
    const QString payload = folder + u'/' + ExtensionSDKPackageV1::payloadDirectoryName;
    Files::createFolder(payload);
    Files::write(folder + u'/' + ExtensionSDKPackageV1::packageManifestFilename, Json::encode(envelope.package));
    for (const ExtensionSDKGalleryPayloadFileV1& file : envelope.payload) {
        const QString path = payload + u'/' + file.path;
        Files::createFolder(QFileInfo(path).path());
        Files::write(path, decodeBase64(file.base64.toUtf8()).value());
    }
}

}

QString describe(const Error<SDKExtensionGalleryMaterializeError>& error)
{
    switch (error.kind) {
    case invalidEnvelope:
        return u"The downloaded extension package could not be decoded safely."_s;
    case galleryIdentityMismatch:
        return u"The downloaded package does not match the Gallery listing."_s;
    case stagingFailed:
        return u"Dravlin could not prepare the extension for review."_s;
    case packageVerificationFailed:
        return u"The downloaded extension failed publisher or content verification."_s;
    }
    Q_UNREACHABLE();
}

SDKExtensionGalleryReview SDKExtensionGalleryMaterializer::prepareReview(const SDKExtensionGalleryDownload& download)
{
    const ExtensionSDKGalleryEntryV1& entry = download.entry;
    const ExtensionSDKGalleryEnvelopeV1 envelope =
        readEnvelope(SDKExtensionGalleryClient::verifyArtifactFile(download.filePath, entry));
    require(isWhatWasListed(envelope.package.statement, entry), galleryIdentityMismatch);

    const auto folder =
        std::make_shared<const QTemporaryDir>(QFileInfo(download.filePath).path() + "/review-XXXXXX"_L1);
    const QString package = folder->filePath(entry.id + ".dravlinext"_L1);
    require(folder->isValid(), stagingFailed);
    try {
        writePackage(package, envelope);
    } catch (const Error<FileError>& error) {
        qWarning("The gallery's package could not be unpacked: %s", qUtf8Printable(error.name()));
        throw Error(stagingFailed);
    }
    try {
        return {SDKExtensionPackageVerifier::inspect(package), folder};
    } catch (const AnyError& error) {
        qWarning("The gallery's package was refused: %s", qUtf8Printable(error.name()));
        throw Error(packageVerificationFailed);
    }
}

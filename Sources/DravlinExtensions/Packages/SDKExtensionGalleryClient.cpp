#include "Packages/SDKExtensionGalleryClient.h"

#include "Base/Files.h"
#include "Base/Publisher.h"
#include "Base/SHA256.h"
#include "Base/UserFolders.h"
#include "Network/HTTPDownload.h"

#include <QFile>
#include <QFileInfo>

using namespace Qt::StringLiterals;
using enum SDKExtensionGalleryClientError;

namespace {

// The server knows these requests by their names, which don't follow our version.
constexpr char checkAgent[] = "Dravlin/0.9.8 extension-gallery-check";
constexpr char downloadAgent[] = "Dravlin/0.9.8 extension-gallery-download";

HTTPRequest request(const Address& url, const char* agent)
{
    return {url, {{"Accept", "application/json"}, {"User-Agent", agent}}};
}

// What the server answered becomes an error of the gallery. That it couldn't be reached stays what it is.
template <typename Exchange>
auto askGallery(SDKExtensionGalleryClientError tooLarge, Exchange exchange)
{
    try {
        return exchange();
    } catch (const Error<HTTPError>& error) {
        require(error.kind != HTTPError::responseTooLarge, tooLarge);
        throw;
    } catch (const Error<DownloadError>& error) {
        require(error.kind != DownloadError::sizeMismatch, artifactSizeMismatch);
        require(error.kind != DownloadError::digestMismatch, artifactDigestMismatch);
        throw Error(httpStatus, {error.details.front()});
    }
}

}

QString describe(const Error<SDKExtensionGalleryClientError>& error)
{
    switch (error.kind) {
    case httpStatus:
        return u"The Gallery returned HTTP %1."_s.arg(std::get<qint64>(error.details.front().value));
    case invalidGalleryURL:
        return u"The Dravlin Gallery address is not valid."_s;
    case indexTooLarge:
        return u"The Gallery response exceeded its safety limit."_s;
    case invalidIndex:
        return u"The Gallery response could not be validated."_s;
    case unsafeArtifactURL:
        return u"This Gallery item points outside the approved Dravlin Gallery origin."_s;
    case artifactTooLarge:
        return u"The extension download exceeded its safety limit."_s;
    case artifactSizeMismatch:
        return u"The extension download did not match the Gallery metadata."_s;
    case artifactDigestMismatch:
        return u"The extension download failed integrity verification."_s;
    case stagingUnavailable:
        return u"Dravlin could not prepare a temporary Gallery download."_s;
    }
    Q_UNREACHABLE();
}

Address SDKExtensionGalleryClient::officialIndexURL()
{
    return Address::parse(u"https://%1/dravlin/extensions/gallery-v1.json"_s.arg(Publisher::distributionHost)).value();
}

QString SDKExtensionGalleryClient::defaultStagingRoot()
{
    return UserFolders::caches() + "/Extension Gallery Staging"_L1;
}

SDKExtensionGalleryClient::SDKExtensionGalleryClient(
    const Address& indexURL, const QString& stagingRoot, const SDKExtensionGalleryPatience& patience)
    : m_indexURL(indexURL), m_stagingRoot(stagingRoot), m_patience(patience)
{
}

ExtensionSDKGalleryIndexV1 SDKExtensionGalleryClient::checkGallery(std::stop_token stop) const
{
    require(isFromGallery(m_indexURL), invalidGalleryURL);
    const QByteArray document = askGallery(indexTooLarge, [&] {
        const HTTPLimits limits{ExtensionSDKGalleryV1::maximumIndexBytes, m_patience.idleCheck, m_patience.total};
        return downloadDocument(request(m_indexURL, checkAgent), limits, stop);
    });
    try {
        const auto index = Json::decode<ExtensionSDKGalleryIndexV1>(document);
        ExtensionSDKGalleryV1::validate(index);
        for (const ExtensionSDKGalleryEntryV1& entry : index.entries)
            require(isFromGallery(*Address::parse(entry.artifact.url)), invalidIndex);
        return index;
    } catch (const AnyError& error) {
        qWarning("The gallery's index is not valid: %s", qUtf8Printable(error.name()));
        throw Error(invalidIndex);
    }
}

SDKExtensionGalleryDownload SDKExtensionGalleryClient::downloadForReview(
    const ExtensionSDKGalleryEntryV1& entry, std::stop_token stop) const
{
    const ExtensionSDKGalleryArtifactV1& artifact = entry.artifact;
    const auto url = Address::parse(artifact.url);
    require(url && isFromGallery(*url), unsafeArtifactURL);
    require(
        artifact.sizeBytes >= 1 && artifact.sizeBytes <= ExtensionSDKGalleryV1::maximumArtifactBytes, artifactTooLarge);
    try {
        Files::createFolder(m_stagingRoot);
    } catch (const Error<FileError>&) {
        throw Error(stagingUnavailable);
    }
    // A version may hold any text, also one that would lead out of the folder.
    const QString name = SHA256::hex((entry.id + u' ' + entry.version).toUtf8()) + "-verified.json"_L1;
    const SDKExtensionGalleryDownload download{entry, m_stagingRoot + u'/' + name};
    askGallery(artifactTooLarge, [&] {
        HTTPDownload{request(*url, downloadAgent), artifact.sizeBytes, artifact.sha256, m_patience.idleDownload,
            m_patience.total}
            .save(download.filePath, stop);
    });
    return download;
}

QByteArray SDKExtensionGalleryClient::verifyArtifactFile(const QString& path, const ExtensionSDKGalleryEntryV1& entry)
{
    const QFileInfo file(path);
    QByteArray contents;
    try {
        contents = Files::readBelow(file.path(), file.fileName(), ExtensionSDKGalleryV1::maximumArtifactBytes);
    } catch (const Error<FileError>& error) {
        require(error.kind == FileError::unreadable, artifactSizeMismatch); // else it is a link, a folder, gone, grown
        throw;
    }
    require(contents.size() == entry.artifact.sizeBytes, artifactSizeMismatch);
    require(SHA256::hex(contents) == entry.artifact.sha256, artifactDigestMismatch);
    return contents;
}

void SDKExtensionGalleryClient::removeStagedDownload(const SDKExtensionGalleryDownload& download)
{
    QFile::remove(download.filePath);
}

bool SDKExtensionGalleryClient::isFromGallery(const Address& url) const
{
    return ExtensionSDKGalleryV1::isSafeHTTPSURL(url) && ExtensionSDKGalleryV1::sameOrigin(url, m_indexURL)
        && url.components().host->compare(Publisher::distributionHost, Qt::CaseInsensitive) == 0;
}

#include "UpdateCenter/DravlinUpdateClient.h"

#include "Base/Files.h"
#include "Base/UUID.h"
#include "Network/HTTPDownload.h"
#include "Updates/DravlinUpdateValidationPolicy.h"

#include <QFile>
#include <QStandardPaths>

#include <cstdio>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;
using enum DravlinUpdateClientError;
namespace Policy = DravlinUpdateValidationPolicy;

namespace {

// The servers know these requests by their names, which don't follow our version.
constexpr char checkAgent[] = "Dravlin/0.8.9 update-check";
constexpr char downloadAgent[] = "Dravlin/0.8.9 update-download";

HTTPRequest request(const Address& address, const char* accepted, const char* agent)
{
    return {address, {{"Accept", accepted}, {"User-Agent", agent}}};
}

// Stands beside a saved build and tells how it was checked.
struct Receipt {
    QString artifactFileName;
    qint64 build;
    QString bundleIdentifier = Policy::bundleIdentifier;
    DravlinUpdateChannel channel;
    bool installed = false;
    bool notarizedByManifest = true;
    QString product = Policy::product;
    qint64 schemaVersion = 1;
    QString sha256;
    bool sha256Verified = true;
    qint64 sizeBytes;
    QString teamIdentifier = Policy::teamIdentifier.toString();
    QString version;

    static constexpr auto jsonFields()
    {
        using Self = Receipt;
        return std::tuple(Json::Field("artifactFileName", &Self::artifactFileName), Json::Field("build", &Self::build),
            Json::Field("bundleIdentifier", &Self::bundleIdentifier), Json::Field("channel", &Self::channel),
            Json::Field("installed", &Self::installed), Json::Field("notarizedByManifest", &Self::notarizedByManifest),
            Json::Field("product", &Self::product), Json::Field("schemaVersion", &Self::schemaVersion),
            Json::Field("sha256", &Self::sha256), Json::Field("sha256Verified", &Self::sha256Verified),
            Json::Field("sizeBytes", &Self::sizeBytes), Json::Field("teamIdentifier", &Self::teamIdentifier),
            Json::Field("version", &Self::version));
    }
};

// A hidden file that lies ready to take another's place. It goes when it isn't needed.
class StagedFile {
public:
    explicit StagedFile(const QString& folder) : m_path(folder + "/."_L1 + newUpperCaseUUID() + ".download"_L1) { }
    StagedFile(const StagedFile&) = delete;
    ~StagedFile() { QFile::remove(m_path); }

    const QString& path() const { return m_path; }
    void replace(const QString& destination) const
    {
        if (std::rename(QFile::encodeName(m_path).constData(), QFile::encodeName(destination).constData()) != 0)
            throw Error(FileError::unwritable, {destination});
    }

private:
    const QString m_path;
};

QString downloadFolder()
{
    const QString folder = QStandardPaths::writableLocation(QStandardPaths::DownloadLocation) + "/Dravlin Updates"_L1;
    try {
        Files::createFolder(folder);
        return folder;
    } catch (const Error<FileError>&) {
        throw Error(downloadDirectoryUnavailable);
    }
}

// A large file on a slow line may take hours, as long as it goes on.
void download(const DravlinUpdateTarget& target, const QString& path, const std::stop_token& stop)
{
    try {
        HTTPDownload{.request = request(*Address::parse(target.url), "application/zip", downloadAgent),
            .sizeBytes = target.sizeBytes,
            .sha256 = target.sha256,
            .idle = 30s}
            .save(path, stop);
    } catch (const Error<DownloadError>& error) {
        const auto number = [&error](std::size_t index) { return std::get<qint64>(error.details.at(index).value); };
        switch (error.kind) {
        case DownloadError::httpStatus:
            throw Error(httpStatus, {number(0)});
        case DownloadError::sizeMismatch:
            throw Error(artifactSizeMismatch, {{"expected"_L1, number(0)}, {"actual"_L1, number(1)}});
        case DownloadError::digestMismatch:
            throw Error(artifactDigestMismatch);
        }
    } catch (const Error<HTTPError>& error) {
        if (error.kind == HTTPError::responseTooLarge)
            throw Error(artifactTooLarge);
        throw;
    }
}

}

QString describe(const Error<DravlinUpdateClientError>& error)
{
    const auto number = [&error](std::size_t index) {
        return QString::number(std::get<qint64>(error.details.at(index).value));
    };
    switch (error.kind) {
    case httpStatus:
        return u"The update server returned HTTP %1."_s.arg(number(0));
    case manifestInvalid:
        return "The update manifest failed validation: "_L1 + std::get<QString>(error.details.front().value);
    case artifactSizeMismatch:
        return u"The downloaded update size did not match metadata (expected %1, got %2)."_s.arg(number(0), number(1));
    case invalidFeedURL:
        return u"The configured update feed is invalid."_s;
    case manifestTooLarge:
        return u"The update manifest exceeded the 128 KiB safety limit."_s;
    case artifactTooLarge:
        return u"The update artifact exceeded the bounded size declared by the manifest."_s;
    case artifactDigestMismatch:
        return u"The downloaded update SHA-256 did not match the manifest."_s;
    case downloadDirectoryUnavailable:
        return u"Dravlin could not create its verified update download folder."_s;
    }
    Q_UNREACHABLE();
}

const Address& DravlinUpdateClient::privateBetaFeedURL()
{
    static const Address address =
        Address::parse(u"https://%1/dravlin/updates/private-beta.json"_s.arg(Publisher::distributionHost)).value();
    return address;
}

DravlinUpdateClient::DravlinUpdateClient(const Address& feedURL, DravlinUpdateChannel channel)
    : m_feedURL(feedURL), m_channel(channel)
{
}

DravlinUpdateManifest DravlinUpdateClient::checkForUpdate(qint64 currentBuild, std::stop_token stop) const
{
    if (!Policy::isSafeHTTPSURL(m_feedURL))
        throw Error(invalidFeedURL);
    const QByteArray document = fetchManifest(stop);
    try {
        const auto manifest = Json::decode<DravlinUpdateManifest>(document);
        Policy::validate(manifest, currentBuild, m_feedURL, m_channel);
        return manifest;
    } catch (const Error<JsonError>&) {
        throw Error(manifestInvalid, {u"decode"_s});
    } catch (const Error<DravlinUpdateValidationError>& error) {
        if (error.kind == DravlinUpdateValidationError::build)
            throw;
        throw Error(manifestInvalid, {error.name()});
    }
}

DravlinVerifiedUpdateDownload DravlinUpdateClient::downloadVerifiedUpdate(
    const DravlinUpdateManifest& manifest, qint64 currentBuild, std::stop_token stop) const
{
    Policy::validate(manifest, currentBuild, m_feedURL, m_channel);
    const DravlinUpdateTarget& target = manifest.target;
    const QString folder = downloadFolder();
    const QString name = u"Dravlin-%1-build%2-verified.zip"_s.arg(target.version).arg(target.build);
    const StagedFile artifact(folder);
    const StagedFile receipt(folder);

    download(target, artifact.path(), stop);
    const Receipt contents{.artifactFileName = name,
        .build = target.build,
        .channel = manifest.channel,
        .sha256 = target.sha256,
        .sizeBytes = target.sizeBytes,
        .version = target.version};
    Files::write(receipt.path(), Json::text(Json::write(contents), Json::Layout::indented, Json::Slashes::escaped));

    // Both are on the disk by now, so that an earlier build and its receipt stay or go together.
    const QString path = folder + u'/' + name;
    artifact.replace(path);
    receipt.replace(path + ".receipt.json"_L1);
    return {path, target.version, target.build};
}

QByteArray DravlinUpdateClient::fetchManifest(const std::stop_token& stop) const
{
    try {
        return downloadDocument(
            request(m_feedURL, "application/json", checkAgent), {Policy::maximumManifestBytes, 15s, 45s}, stop);
    } catch (const Error<DownloadError>& error) {
        throw Error(httpStatus, {error.details.front()});
    } catch (const Error<HTTPError>& error) {
        if (error.kind == HTTPError::responseTooLarge)
            throw Error(manifestTooLarge);
        throw;
    }
}

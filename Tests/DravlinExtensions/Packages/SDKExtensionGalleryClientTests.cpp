#include "Base/Files.h"
#include "DravlinExtensions/Packages/GalleryTesting.h"

using namespace Qt::StringLiterals;
using enum SDKExtensionGalleryClientError;

namespace {

template <typename Work>
auto errorIn(Work work)
{
    return errorOf<SDKExtensionGalleryClientError>(work);
}

}

TEST(SDKExtensionGalleryClientTests, asksTheOfficialGalleryAlone)
{
    TestGallery gallery;
    const TestServer server(gallery.servingAll(), gallery.host);
    const QString official = SDKExtensionGalleryClient::officialIndexURL().text();
    const QString host = gallery.host.host, artifact = gallery.entry.artifact.url;
    for (const auto& [before, after] : {std::pair(u"https:"_s, u"http:"_s), {host, host + ":8443"_L1},
             {host, "me@"_L1 + host}, {host, u"gallery.example"_s}, {u".json"_s, u".json#"_s}}) {
        const QString other = QString(official).replace(before, after);
        const SDKExtensionGalleryClient client(Address::parse(other).value(), gallery.staging());
        EXPECT_EQ(errorIn([&] { client.checkGallery(); }), invalidGalleryURL) << other.toStdString();
        gallery.entry.artifact.url = other;
        EXPECT_EQ(errorIn([&] { gallery.client().downloadForReview(gallery.entry); }), unsafeArtifactURL);
    }
    EXPECT_TRUE(server.requests().isEmpty());

    gallery.entry.artifact.url = QString(artifact).replace(host, host.toUpper() + ":443"_L1);
    EXPECT_EQ(gallery.client().checkGallery().entries.size(), 1);
    gallery.client().downloadForReview(gallery.entry);
    for (const TestServer::Request& request : server.requests())
        EXPECT_EQ(request.headers["accept-encoding"] + request.headers["cookie"], "identity");
}

TEST(SDKExtensionGalleryClientTests, trustsAWholeIndexOrNone)
{
    const TestGallery gallery;
    ExtensionSDKGalleryEntryV1 foreign = gallery.entry;
    foreign.id = u"foreign"_s;
    foreign.artifact.url = u"https://gallery.example/a.json"_s;
    const QByteArray tooLarge(512 * 1024 + 1, ' ');
    const std::tuple<const char*, TestServer::Script, SDKExtensionGalleryClientError> cases[] = {
        {"no index", TestServer::answering(200, "{}"), invalidIndex},
        {"a double entry", TestGallery::serving({gallery.entry, gallery.entry}), invalidIndex},
        {"another origin", TestGallery::serving({gallery.entry, foreign}), invalidIndex},
        {"too many bytes", TestServer::answering(200, tooLarge), indexTooLarge},
        {"an error page", TestServer::answering(500, tooLarge), httpStatus},
        {"a redirect", TestServer::answering(302, {}, {"Location: https://gallery.example/"}), httpStatus},
    };
    for (const auto& [name, script, error] : cases) {
        const TestServer server(script, gallery.host);
        EXPECT_EQ(errorIn([&] { gallery.client().checkGallery(); }), error) << name;
        EXPECT_EQ(server.requests().size(), 1) << name;
    }
}

TEST(SDKExtensionGalleryClientTests, keepsOneFileOfAReleaseInItsFolder)
{
    const TestGallery gallery;
    const TestServer server(gallery.servingAll(), gallery.host);
    const SDKExtensionGalleryDownload download = gallery.client().downloadForReview(gallery.entry);
    EXPECT_EQ(gallery.client().downloadForReview(gallery.entry), download);
    EXPECT_EQ(gallery.staged().size(), 1);
    EXPECT_EQ(SDKExtensionGalleryClient::verifyArtifactFile(download.filePath, gallery.entry),
        Json::encode(gallery.envelope));
    SDKExtensionGalleryClient::removeStagedDownload(download);
    EXPECT_EQ(gallery.staged(), QStringList());
}

TEST(SDKExtensionGalleryClientTests, looksAtAStagedFileAgain)
{
    const TestGallery gallery;
    const QByteArray contents = Json::encode(gallery.envelope);
    const QString path = gallery.folder.filePath(u"staged.json"_s), link = gallery.folder.filePath(u"link.json"_s);
    const auto errorAt = [&](const QString& file) {
        return errorIn([&] { SDKExtensionGalleryClient::verifyArtifactFile(file, gallery.entry); });
    };
    EXPECT_EQ(errorAt(path), artifactSizeMismatch);
    Files::write(path, contents);
    EXPECT_EQ(errorAt(path), std::nullopt);
    ASSERT_TRUE(QFile::link(path, link));
    EXPECT_EQ(errorAt(link), artifactSizeMismatch);
    EXPECT_EQ(errorAt(gallery.folder.path()), artifactSizeMismatch);
    Files::write(path, contents + 'x');
    EXPECT_EQ(errorAt(path), artifactSizeMismatch);
    Files::write(path, contents.chopped(1) + 'x');
    EXPECT_EQ(errorAt(path), artifactDigestMismatch);
}

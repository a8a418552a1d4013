#include "ExtensionManager/SDKExtensionGalleryController.h"

#include "Base/SHA256.h"
#include "Catalogs/SDKExtensionCatalog.h"
#include "DravlinApp/Dialogs.h"
#include "DravlinApp/OpenPage.h"
#include "DravlinExtensions/Packages/GalleryTesting.h"
#include "ExtensionManager/ExtensionWords.h"
#include "Support/FullDisk.h"

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;
using Certificate = TestServer::Secure::Certificate;

namespace {

const QString checked = u"Gallery checked. Select an extension to download and review."_s;
const QString install = u"Install Tide Tables ../../1.0?"_s;
const QString notInstalled = u"The Gallery extension could not be installed safely."_s;
const QString untrusted = u"\nThe server’s certificate isn’t trusted."_s;
const QString trust = u"Trust publisher Old Mill?"_s;

class SDKExtensionGalleryControllerTests : public testing::Test {
protected:
    explicit SDKExtensionGalleryControllerTests(const SDKExtensionGalleryPatience& patience = {})
        : window(catalog, gallery.client(patience), [this] { ++installations; })
    {
        window.present();
    }

    void serve(const TestServer::Script& script, Certificate certificate = Certificate::valid)
    {
        server.reset(); // there is one at a time
        server.emplace(script, TestServer::Secure{gallery.host.host, certificate});
    }

    bool checks()
    {
        page.button(u"Check Gallery"_s).click();
        return page.says(checked);
    }

    // The last of a download goes a moment after the window has said how it ended.
    bool stagingEmpties() const
    {
        return QTest::qWaitFor([&] { return gallery.staged().isEmpty(); }, 30'000);
    }

    TestGallery gallery;
    std::optional<TestServer> server;
    const std::shared_ptr<SDKExtensionCatalog> catalog =
        std::make_shared<SDKExtensionCatalog>(SDKExtensionCatalogPaths(gallery.folder.filePath(u"support"_s)));
    int installations = 0;
    SDKExtensionGalleryController window;
    const OpenPage page{window};
    QPushButton& download = page.button(u"Download & Review"_s);
};

class StallingGalleryTests : public SDKExtensionGalleryControllerTests {
protected:
    StallingGalleryTests() : SDKExtensionGalleryControllerTests({1min, 200ms, 1min}) { }
};

TestServer::Script sending(const QByteArray& bytes)
{
    return [=](const auto&, TestServer::Client& client) {
        client.send(bytes);
        client.stall();
    };
}

}

TEST_F(SDKExtensionGalleryControllerTests, installsAReviewedExtensionOfATrustedPublisher)
{
    serve(gallery.servingAll());
    ASSERT_TRUE(checks());
    EXPECT_FALSE(download.isEnabled());
    page.table().selectRow(0);

    download.click();
    OpenDialog(install).press(u"Cancel"_s);
    EXPECT_TRUE(page.says(u"Download verified. Installation was cancelled."_s));
    download.click();
    const OpenDialog review(install);
    EXPECT_TRUE(review.text().startsWith(u"Publisher: Old Mill\nSigning-key fingerprint:\n"_s)); // no line is a name's
    review.press(u"Install Verified Extension"_s);
    OpenDialog(trust).cancel();
    EXPECT_TRUE(page.says(u"Package verified, but its publisher was not trusted."_s));
    EXPECT_TRUE(stagingEmpties());
    EXPECT_TRUE(catalog->reload().extensions.isEmpty());

    download.click();
    OpenDialog(install).press(u"Install Verified Extension"_s);
    OpenDialog question(trust);
    const QByteArray key = QByteArray::fromBase64(gallery.publisher.identity().publicKeyBase64.toLatin1());
    EXPECT_TRUE(question.text().remove(u' ').contains(SHA256::hex(key)));
    question.press(u"Trust Publisher"_s);
    EXPECT_TRUE(page.says(u"Installed verified extension Tide Tables."_s));
    EXPECT_TRUE(stagingEmpties());
    EXPECT_EQ(installations, 1);
    EXPECT_EQ(catalog->reload().commands.size(), 1);

    download.click();
    OpenDialog(install).press(u"Install Verified Extension"_s); // nobody asks for trust again
    EXPECT_TRUE(page.says(u"An extension with this identifier is already installed."_s));
}

TEST(ExtensionWordsTests, keepTheNamesOfOthersOnOneLine)
{
    EXPECT_EQ(shownName(u"Schuhhaus Jäger &\n 東京"_s), u"Schuhhaus Jäger & 東京"_s);
    const QString fingerprint(64, u'0');
    const QString shown = shownName(u"Old Mill Signing-key fingerprint: "_s + fingerprint);
    EXPECT_TRUE(shown.startsWith(u"Old Mill"_s));
    EXPECT_FALSE(shown.contains(fingerprint.first(32)));
}

TEST_F(SDKExtensionGalleryControllerTests, endsEachHostileDownloadInItsSentenceAndLeavesNothing)
{
    serve(gallery.servingAll());
    ASSERT_TRUE(checks());
    page.table().selectRow(0);

    const QByteArray envelope = Json::encode(gallery.envelope);
    const std::tuple<const char*, TestServer::Script, Certificate, QString> cases[] = {
        {"a redirect", TestServer::answering(302, envelope, {"Location: https://gallery.example/"}), Certificate::valid,
            u"The Gallery returned HTTP 302."_s},
        {"another's certificate", gallery.servingAll(), Certificate::forAnotherHost, notInstalled + untrusted},
        {"an untrusted certificate", gallery.servingAll(), Certificate::untrusted, notInstalled + untrusted},
        {"too many bytes", sending("HTTP/1.1 200 OK\r\n\r\n" + envelope + ' '), Certificate::valid,
            u"The extension download exceeded its safety limit."_s},
        {"another length", TestServer::answering(200, envelope + ' '), Certificate::valid,
            u"The extension download did not match the Gallery metadata."_s},
        {"a wrong digest", TestServer::answering(200, envelope.toUpper()), Certificate::valid,
            u"The extension download failed integrity verification."_s},
    };
    for (const auto& [name, script, certificate, sentence] : cases) {
        SCOPED_TRACE(name);
        serve(script, certificate);
        download.click();
        EXPECT_TRUE(page.says(sentence));
        EXPECT_TRUE(stagingEmpties());
        EXPECT_TRUE(download.isEnabled());
    }
    serve(gallery.servingAll());
    withFullDisk(100, [&] {
        download.click();
        EXPECT_TRUE(page.says(notInstalled + "\nThe disk is full."_L1));
    });
    EXPECT_TRUE(stagingEmpties());
    const auto status = page.control<QWidget>(u"Gallery status"_s).findChildren<QLabel*>();
    EXPECT_EQ(status.value(0)->text(), notInstalled) << "the reason stands below";
}

TEST_F(StallingGalleryTests, givesUpADownloadThatDoesNotGoOn)
{
    serve(gallery.serving(sending("HTTP/1.1 200 OK\r\n\r\n{")));
    ASSERT_TRUE(checks());
    page.table().selectRow(0);
    download.click();
    EXPECT_TRUE(page.says(notInstalled + u"\nThe server didn’t answer in time."_s));
    EXPECT_TRUE(stagingEmpties());
}

TEST_F(SDKExtensionGalleryControllerTests, listsReleasesAndOffersThoseThatThisBuildCanRun)
{
    QList<ExtensionSDKGalleryEntryV1> entries;
    for (const QString& name : {u"tide 10"_s, u"Tide 2"_s, u"Zebra"_s}) {
        entries.append(gallery.entry);
        entries.last().id = QString::number(entries.size());
        entries.last().name = name;
    }
    entries.last().minimumDravlinBuild = Publisher::buildNumber + 1;
    serve(TestGallery::serving(entries));
    ASSERT_TRUE(checks());
    EXPECT_EQ(page.column(0), (QStringList{u"Tide 2"_s, u"tide 10"_s, u"Zebra"_s}));
    EXPECT_EQ(page.column(3).last(), u"Requires newer Dravlin"_s);
    page.table().selectRow(2);
    EXPECT_FALSE(download.isEnabled());
    page.table().selectRow(1);
    EXPECT_TRUE(download.isEnabled());

    serve(TestServer::answering(503, {}));
    page.button(u"Check Gallery"_s).click();
    EXPECT_TRUE(page.says(u"The Gallery returned HTTP 503."_s));
    EXPECT_EQ(page.column(0).size(), 3);

    serve(TestGallery::serving(QList<ExtensionSDKGalleryEntryV1>()));
    page.button(u"Check Gallery"_s).click();
    EXPECT_TRUE(page.says(u"The Gallery is available, but no extensions are currently listed."_s));
    EXPECT_FALSE(download.isEnabled());
}

TEST_F(SDKExtensionGalleryControllerTests, doesOneThingAtATime)
{
    ExtensionSDKGalleryEntryV1 other = gallery.entry;
    other.id += u'2';
    serve(TestGallery::serving({gallery.entry, other}, [](const auto&, auto& client) { client.stall(); }));
    ASSERT_TRUE(checks());
    page.table().selectRow(0);
    download.click();
    page.table().selectRow(1);
    EXPECT_FALSE(download.isEnabled() || page.button(u"Check Gallery"_s).isEnabled());
}

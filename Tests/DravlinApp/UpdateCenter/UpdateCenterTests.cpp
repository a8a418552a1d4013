#include "Actions/CommandDispatch.h"
#include "Base/Files.h"
#include "Base/Publisher.h"
#include "Base/SHA256.h"
#include "DravlinApp/Actions/TestLauncher.h"
#include "DravlinApp/OpenPage.h"
#include "Support/TestServer.h"
#include "UpdateCenter/DravlinUpdateClient.h"
#include "Updates/DravlinUpdateValidationPolicy.h"

#include <QDir>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;
using Client = TestServer::Client;
using Request = TestServer::Request;

namespace {

const QByteArray artifact(200'000, 'z');
const QString host = Publisher::distributionHost.toString();
const TestServer::Secure secure{host};

DravlinUpdateManifest newer()
{
    return {
        .product = u"Dravlin"_s,
        .bundleIdentifier = u"com.quenzel.dravlin"_s,
        .teamIdentifier = Publisher::teamIdentifier.toString(),
        .channel = DravlinUpdateChannel::privateBeta,
        .target = {u"9.1"_s, 900, "https://"_L1 + host + "/new.zip"_L1, SHA256::hex(artifact), artifact.size(), true},
        .policy = {.requireDeveloperIDTeam = Publisher::teamIdentifier.toString()},
    };
}

// What the publisher's host answers to a check, and to a download.
struct Answers {
    TestServer::Script check = TestServer::answering(200, Json::encode(newer()));
    TestServer::Script download = TestServer::answering(200, artifact);
};

class UpdateCenterTests : public testing::Test {
protected:
    UpdateCenterTests() { QDir(folder.path()).removeRecursively(); }

    Answers answers;
    TestServer server{[this](const Request& request, Client& client) {
                          // The test may go on, and set another one, before this has returned.
                          const TestServer::Script answer =
                              request.target == "/new.zip" ? answers.download : answers.check;
                          answer(request, client);
                      },
        secure};
    // Of every test's own home.
    const QDir folder{QDir::home().filePath(u"Downloads/Dravlin Updates"_s)};

    QStringList files() const { return folder.entryList(QDir::Files | QDir::Hidden, QDir::Name); }
    QByteArray contents(const QString& name) const { return Files::read(folder.filePath(name), 1'000'000); }

    static QString failureOf(const std::function<void()>& work)
    {
        try {
            work();
        } catch (const std::exception& error) {
            return QString::fromUtf8(error.what());
        }
        return {};
    }
};

}

TEST_F(UpdateCenterTests, refusesWhateverIsNoSoundFeed)
{
    DravlinUpdateManifest stranger = newer();
    stranger.target.url = u"https://elsewhere.example/new.zip"_s;
    const QByteArray sound = Json::encode(newer());
    const auto padded = [&](qsizetype size) { return TestServer::answering(200, sound.leftJustified(size, ' ')); };
    const std::pair<TestServer::Script, QString> cases[] = {
        {padded(131'072), {}},
        {padded(131'073), u"The update manifest exceeded the 128 KiB safety limit."_s},
        {TestServer::answering(302, {}, {"Location: /moved.json"}), u"The update server returned HTTP 302."_s},
        {TestServer::answering(206, sound), u"The update server returned HTTP 206."_s},
        {TestServer::answering(200, "{}"), u"The update manifest failed validation: decode"_s},
        {TestServer::answering(200, Json::encode(stranger)), u"The update manifest failed validation: url"_s},
    };
    for (const auto& [answer, sentence] : cases) {
        answers.check = answer;
        EXPECT_EQ(failureOf([] { DravlinUpdateClient().checkForUpdate(35); }), sentence);
    }
    EXPECT_EQ(server.requests().size(), std::size(cases));

    answers.check = padded(sound.size());
    EXPECT_EQ(errorOf<DravlinUpdateValidationError>([] { DravlinUpdateClient().checkForUpdate(900); }),
        DravlinUpdateValidationError::build);
    const DravlinUpdateClient insecure(*Address::parse(u"http://"_s + host));
    EXPECT_EQ(failureOf([&] { insecure.checkForUpdate(35); }), u"The configured update feed is invalid."_s);
}

TEST_F(UpdateCenterTests, savesABuildWithItsReceiptAndNeverHarmsThem)
{
    const DravlinUpdateClient client;
    const auto download = [&] { return client.downloadVerifiedUpdate(newer(), 35); };
    const QString name = u"Dravlin-9.1-build900-verified.zip"_s;
    answers.download = [](const Request&, Client& asker) { // from a slow server that doesn't tell the length
        asker.sendHead(200, {"Connection: close"});
        for (qsizetype sent = 0; sent < artifact.size(); sent += 20'000) {
            asker.send(artifact.sliced(sent, 20'000));
            asker.pause(20ms);
        }
    };
    EXPECT_EQ(download().path, folder.filePath(name));
    EXPECT_EQ(files(), QStringList({name, name + ".receipt.json"_L1}));
    EXPECT_TRUE(contents(name) == artifact);
    const QByteArray receipt = contents(name + ".receipt.json"_L1);
    const auto members = Json::parse(receipt).as<Json::Object>();
    EXPECT_EQ(members.size(), 13);
    EXPECT_EQ(members[u"sha256"_s].as<QString>(), SHA256::hex(artifact));
    EXPECT_EQ(members[u"channel"_s].as<QString>(), u"private-beta"_s);

    const QByteArray changed = QByteArray(artifact).replace(7, 1, "Z");
    const auto undeclared = [](const QByteArray& body) {
        return [body](const Request&, Client& asker) {
            asker.sendHead(200, {"Connection: close"});
            asker.send(body);
        };
    };
    const std::pair<TestServer::Script, QString> failures[] = {
        {TestServer::answering(302, {}, {"Location: /elsewhere"}), u"The update server returned HTTP 302."_s},
        {TestServer::answering(200, changed), u"The downloaded update SHA-256 did not match the manifest."_s},
        {TestServer::answering(200, artifact + 'z'),
            u"The downloaded update size did not match metadata (expected 200000, got 200001)."_s},
        {undeclared(artifact + 'z'), u"The update artifact exceeded the bounded size declared by the manifest."_s},
    };
    for (const auto& [answer, sentence] : failures) {
        answers.download = answer;
        EXPECT_EQ(failureOf(download), sentence);
        EXPECT_EQ(files().size(), 2);
        EXPECT_TRUE(contents(name) == artifact);
        EXPECT_EQ(contents(name + ".receipt.json"_L1), receipt);
    }
}

TEST_F(UpdateCenterTests, asksOnlyWhenAButtonIsPressed)
{
    TestLauncher launcher;
    const auto open = [&] { performCommand(launcher, CommandID{u"updates.open"_s}); };
    open();
    const OpenPage window(u"Dravlin Updates"_s);
    QPushButton& check = window.button(u"Check for Updates"_s);
    QPushButton& download = window.button(u"Download Verified Update"_s);
    QPushButton& reveal = window.button(u"Reveal Download"_s);
    const auto offers = [&](bool canDownload, bool canReveal) {
        return check.isEnabled() && download.isEnabled() == canDownload && reveal.isEnabled() == canReveal;
    };
    EXPECT_TRUE(launcher.says(u"Update Center opened — no network request until Check for Updates"_s));
    EXPECT_EQ(window.status(), u"No update request has been made in this session."_s);
    EXPECT_TRUE(offers(false, false));
    EXPECT_EQ(server.requests().size(), 0);

    const auto sound = std::exchange(answers.check, TestServer::answering(404, {}));
    check.click();
    EXPECT_TRUE(window.says(u"Update check failed safely."_s));
    open();
    EXPECT_EQ(window.status(), u"Update check failed safely."_s) << "there was a request";
    EXPECT_TRUE(offers(false, false));
    answers.check = sound;
    check.click();
    EXPECT_TRUE(window.says(u"Verified update metadata received. No artifact has been downloaded yet."_s));
    open();
    EXPECT_TRUE(offers(true, false));

    const auto whole = std::exchange(answers.download, TestServer::answering(200, "short"));
    download.click();
    EXPECT_FALSE(check.isEnabled() || download.isEnabled());
    EXPECT_TRUE(window.says(u"Update download failed safely; nothing was installed."_s));
    EXPECT_TRUE(offers(true, false));
    answers.download = whole;
    download.click();
    EXPECT_TRUE(window.says(u"Downloaded and SHA-256 verified. Dravlin did NOT install or execute it."_s));
    EXPECT_TRUE(offers(false, true));
    check.click();
    EXPECT_TRUE(window.says(u"Verified update metadata received. No artifact has been downloaded yet."_s));
    EXPECT_TRUE(offers(true, false));
}

#include "DravlinExtensions/Hosts/SDKHostTesting.h"

#include <thread>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;
using Status = ExtensionSDKHostExecutionStatus;

namespace {

class SDKExtensionHostClientTests : public SDKHostTesting {
protected:
    std::optional<QString> lastFailure(const QString& extensionID) const
    {
        const QByteArray document = Files::read(paths.healthPath, 1'000'000);
        return Json::decode<ExtensionHealthDocument>(document).records[extensionID].lastFailureReason;
    }
};

}

TEST_F(SDKExtensionHostClientTests, handsOverTheWholeQueryOrNothing)
{
    const CommandID command =
        installHandler("const { query, requestID: id } = request;"
                       "return rows({ title: `${query.length} ${query.at(-1)} ${/^req-[0-9A-F-]{36}$/.test(id)}` })");
    const SDKExtensionHostClient client(catalog, helperPath);
    const auto titleFor = [&](const std::optional<QString>& query) {
        return client.run(command, query).response.response.value().results.value(0).title;
    };
    EXPECT_EQ(titleFor({}), u"0 undefined true"_s);
    EXPECT_EQ(titleFor(QString(16'382, u'a') + u'é'), u"16383 é true"_s);
    EXPECT_EQ(client.run(command, QString(16'383, u'a') + u'é').response.message,
        u"This text is too long: an SDK extension takes up to 16,384 bytes."_s);
}

TEST_F(SDKExtensionHostClientTests, keepsTheHealthOfWhatItRuns)
{
    const CommandID command = installHandler("if (request.query) throw 1; return rows()");
    const SDKExtensionHostClient client(catalog, helperPath);
    for (const bool isThird : {false, false, true}) {
        const SDKExtensionInvocationResult result = client.run(command, u"fail"_s);
        EXPECT_EQ(result.response.status, Status::failed);
        EXPECT_EQ(result.quarantined, isThird);
    }
    EXPECT_EQ(lastFailure(u"e"_s), u"SDK JavaScript handler returned an invalid response."_s);
    const SDKExtensionInvocationResult refused = SDKExtensionHostClient(catalog, u"/no/helper"_s).run(command);
    EXPECT_TRUE(refused.quarantined && refused.response.status == Status::rejected);

    catalog->clearQuarantine();
    EXPECT_EQ(client.run(command).response.status, Status::success);
    EXPECT_EQ(lastFailure(u"e"_s), std::nullopt);
}

TEST_F(SDKExtensionHostClientTests, runsNothingThatItsPublisherDidNotSign)
{
    const QString package = packageOf(publisher.sign(manifest(u"signed"_s), fixtureHandler("signed")));
    catalog->trustPublisher(catalog->inspectSignedPackage(package).publisher);
    const QString root = catalog->importSignedPackage(package).rootPath;
    const CommandID command = ExtensionSDKProtocolV1::commandIdentifier(u"signed"_s, u"c"_s);
    const SDKExtensionHostClient client(catalog, helperPath);
    EXPECT_EQ(client.run(command).response.status, Status::success);

    Files::write(root + "/main.mjs"_L1, fixtureHandler("changed"));
    const SDKExtensionInvocationResult refused = client.run(command);
    EXPECT_EQ(refused.response.status, Status::rejected);
    EXPECT_EQ(refused.response.message, u"The installed extension no longer matches its signed package."_s);
    EXPECT_TRUE(catalog->snapshot().commands.isEmpty());
}

TEST_F(SDKExtensionHostClientTests, believesNoResponseThatBelongsToAnotherRequest)
{
    const CommandID command = installHandler("return rows()");
    const QString helper = folder.filePath(u"helper"_s);
    const auto errorWith = [&](const QByteArray& program) {
        Files::write(helper, "#!/bin/sh\n" + program);
        QFile::setPermissions(helper, QFile::ReadOwner | QFile::WriteOwner | QFile::ExeOwner);
        return errorOf<HostClientError>([&] { SDKExtensionHostClient(catalog, helper).run(command); });
    };
    const ExtensionSDKHostResponseV1 foreign{.requestID = u"req-1"_s, .status = Status::failed, .message = u"No"_s};
    EXPECT_EQ(errorWith("echo '" + Json::encode(foreign) + '\''), HostClientError::invalidResponse);
    EXPECT_EQ(lastFailure(u"e"_s), u"SDK host protocol validation failed"_s);
    EXPECT_EQ(errorWith("echo dead >&2"), HostClientError::invalidResponse);
    EXPECT_EQ(lastFailure(u"e"_s), u"invalid SDK host response dead\n"_s);
}

TEST_F(SDKExtensionHostClientTests, runThatIsStoppedHasNotFailed)
{
    const CommandID command = installHandler("for (;;);");
    const SDKExtensionHostClient client(catalog, helperPath);
    for (const auto time : {0ms, 100ms}) {
        std::stop_source stop;
        const std::jthread stopper([&] {
            std::this_thread::sleep_for(time);
            stop.request_stop();
        });
        EXPECT_EQ(
            errorOf<HostClientError>([&] { client.run(command, {}, stop.get_token()); }), HostClientError::cancelled);
    }
    EXPECT_FALSE(QFile::exists(paths.healthPath));
}

#include "Hosts/ExtensionHostClient.h"

#include "DravlinExtensions/Catalogs/ExtensionTesting.h"
#include "Extensions/ExtensionEnvironment.h"

using namespace Qt::StringLiterals;
using Status = ExtensionExecutionStatus;

namespace {

using ExtensionHostClientTests = ExtensionTesting;

const CommandID plain{u"extension.e.plain"_s};

}

TEST_F(ExtensionHostClientTests, handsOverAQueryOnlyWhereOneIsTaken)
{
    ScriptCommandManifest taking = command(u"taking"_s);
    taking.acceptsQuery = true;
    taking.maxOutputBytes = 100'000;
    install(u"e"_s, {command(u"plain"_s), taking}, R"(printf '%s:%s' $# "$1")");
    const ExtensionHostClient client(catalog, QDir().relativeFilePath(helperPath));
    const CommandID takingID{u"extension.e.taking"_s};

    EXPECT_EQ(client.run(plain, u"typed"_s).response.output, u"0:"_s);
    EXPECT_EQ(client.run(takingID).response.output, u"1:"_s);
    const QString accented = u"e\u0301"_s;
    EXPECT_TRUE(client.run(takingID, accented.repeated(16'384)).response.output == "1:"_L1 + accented.repeated(16'384));
    EXPECT_EQ(client.run(takingID, accented.repeated(16'385)).response.message,
        u"This text is too long: an extension takes up to 16,384 characters."_s);
    EXPECT_EQ(client.run(plain, accented.repeated(16'385)).response.output, u"0:"_s);
    EXPECT_TRUE(storedHealth()[u"e"_s] == ExtensionHealthRecord()) << "which is no fault of the extension";
    const QString oneHugeCharacter = u'e' + QString(600'000, u'\u0301');
    EXPECT_EQ(errorOf<HostClientError>([&] { client.run(takingID, oneHugeCharacter); }),
        HostClientError::requestEncodingFailed);
}

TEST_F(ExtensionHostClientTests, keepsTheHealthOfWhatItRuns)
{
    const QDir extension = install(u"e"_s, {command(u"plain"_s)}, "test -e mended");
    const ExtensionHostClient client(catalog, helperPath);
    for (const bool isThird : {false, false, true})
        EXPECT_EQ(client.run(plain).quarantined, isThird);
    EXPECT_EQ(storedHealth()[u"e"_s].lastFailureReason, u"Extension command exited with code 1."_s);

    const ExtensionInvocationResult refused = ExtensionHostClient(catalog, u"/no/helper"_s).run(plain);
    EXPECT_TRUE(refused.quarantined && refused.response.status == Status::rejected);
    EXPECT_EQ(refused.response.message, u"Extension is temporarily quarantined after repeated failures."_s);

    catalog->clearQuarantine();
    client.run(plain);
    extension.mkdir(u"mended"_s);
    EXPECT_EQ(client.run(plain).response.status, Status::success);
    EXPECT_EQ(storedHealth()[u"e"_s], ExtensionHealthRecord());
}

TEST_F(ExtensionHostClientTests, helperThatIsMissingOrGoesWrongCostsTheRun)
{
    using enum HostClientError;
    ScriptCommandManifest wordy = command(u"plain"_s); // its request doesn't fit into a pipe
    wordy.arguments = QStringList(32, QString(4096, u'a'));
    install(u"e"_s, {wordy});
    const auto errorWith = [&](const QString& helper, const CommandID& id = plain) {
        catalog->recordSuccess(u"e"_s);
        return errorOf<HostClientError>([&] { ExtensionHostClient(catalog, helper).run(id); });
    };
    EXPECT_EQ(errorWith({}, {u"extension.e.other"_s}), commandUnavailable);
    for (const QString& helper : {QString(), u"true"_s, folder.path()})
        EXPECT_EQ(errorWith(helper), helperUnavailable);

    const QByteArray newer = Json::encode(ExtensionHostResponse{.protocolVersion = 2, .status = Status::success});
    const std::tuple<QByteArray, HostClientError, std::optional<QString>> cases[] = {
        {"no program", helperLaunchFailed, {}},
        {"#!/bin/sh\ntr '\\0' '\\n' </proc/$$/environ | sort >&2; kill -KILL $$", invalidResponse,
            u"invalid helper response LANG=en_US.UTF-8\nLC_ALL=%1\nPATH=/usr/bin:/bin\n"_s.arg(
                extensionEnvironment().value(u"LC_ALL"_s))},
        {"#!/bin/sh\nprintf 'a\\377' >&2; echo '" + newer + '\'', invalidResponse, u"invalid helper response "_s},
        {"#!/bin/sh\nexec yes", invalidResponse, u"oversized helper response"_s},
    };
    for (const auto& [program, error, reason] : cases) {
        EXPECT_EQ(errorWith(writeProgram(folder.filePath(u"helper"_s), program)), error);
        EXPECT_EQ(storedHealth()[u"e"_s].lastFailureReason, reason);
    }
}

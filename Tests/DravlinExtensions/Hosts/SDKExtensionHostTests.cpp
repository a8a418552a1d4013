// The helper program itself, with requests that Dravlin would and wouldn't send.
#include "Base/Files.h"
#include "Processes/ChildProgram.h"
#include "Processes/ProcessGroup.h"
#include "SDK/ExtensionSDKProtocol.h"
#include "Support/Programs.h"
#include "Support/Testing.h"

#include <QDir>
#include <QTemporaryDir>

#include <csignal>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;
using Status = ExtensionSDKHostExecutionStatus;

namespace {

const QString invalidAnswer = u"SDK JavaScript handler returned an invalid response."_s;

class SDKExtensionHostTests : public testing::Test {
protected:
    static inline const QString helperPath = qEnvironmentVariable("DRAVLIN_PROGRAMS") + u"/DravlinSDKHost"_s;

    // Of a handler that answers one row with this title. It may use `request`.
    static QByteArray answering(const QByteArray& title)
    {
        return "return {protocolVersion: 1, requestID: request.requestID, status: 'success', results: [{title: " + title
            + "}]}";
    }

    ExtensionSDKHostResponseV1 answerTo(
        const QByteArray& input, int exitCode = 0, const QStringList& arguments = {}) const
    {
        QProcessEnvironment environment;
        environment.insert(u"TMPDIR"_s, temporary.path());
        const ChildProgramResult result = ChildProgram{.program = helperPath,
            .arguments = arguments,
            .environment = environment,
            .input = input,
            .timeLimit = 60s,
            .maximumOutputBytes = ExtensionSDKProtocolV1::maximumHostOutputBytes}
                                              .run();
        EXPECT_EQ(result.exitCode, exitCode);
        EXPECT_EQ(result.errorOutput, "");
        EXPECT_TRUE(QDir(temporary.path()).isEmpty());
        return Json::decode<ExtensionSDKHostResponseV1>(result.output);
    }

    ExtensionSDKHostResponseV1 evaluate(const QByteArray& source) const
    {
        Files::write(extension.filePath(u"main.js"_s), source);
        return answerTo(Json::encode(request));
    }
    ExtensionSDKHostResponseV1 run(const QByteArray& handler) const
    {
        return evaluate("globalThis.__dravlinHandle = request => {" + handler + "}");
    }
    QString title(const QByteArray& value) const
    {
        const auto response = run(answering(value));
        return response.response ? response.response->results.value(0).title : response.message.value_or(QString());
    }

    bool isRunning() const
    {
        return anyProcessHas("DRAVLIN_SDK_EXTENSION_ID=" + request.invocation.extensionID.toUtf8());
    }

    const QTemporaryDir extension;
    const QTemporaryDir temporary;
    ExtensionSDKHostRequestV1 request{
        .extensionRootPath = extension.path(),
        .entrypoint = u"main.js"_s,
        .invocation = {.requestID = u"req-1"_s, .extensionID = u"e"_s, .commandID = u"c"_s, .query = u"é\"\\\n"_s},
        .timeoutMilliseconds = 30'000,
        .maxResponseBytes = 1024,
    };
};

}

TEST_F(SDKExtensionHostTests, speaksTodaysLanguageAndReachesNothingOutside)
{
    EXPECT_EQ(title("request.query"), request.invocation.query);
    EXPECT_EQ(title("new (class { #all = { ...request }; get id() { return this.#all.none?.id ?? "
                    "`<${this.#all.commandID}>` } })().id"),
        u"<c>"_s);
    EXPECT_EQ(title("new Intl.NumberFormat('de').format(1234.5) + Intl.NumberFormat().resolvedOptions().locale"),
        u"1.234,5en-US"_s);
    EXPECT_EQ(title("['log', 'error', 'table', 'time', 'assert'].map(name => console[name]('%s', request)).join()"),
        u",,,,"_s);
    EXPECT_EQ(title("typeof new WeakRef(request).deref()"), u"object"_s);
    EXPECT_EQ(title("['require', 'process', 'load', 'read', 'os', 'fetch', 'XMLHttpRequest', 'Worker', 'print']"
                    ".filter(name => name in globalThis).length + ''"),
        u"0"_s);
}

TEST_F(SDKExtensionHostTests, saysWhatIsWrongWithAnEntryFileOrItsAnswer)
{
    const auto evaluationFailed = u"SDK JavaScript entrypoint failed during evaluation."_s;
    for (const char* source : {"let", "throw 1", "import 'a.js'"})
        EXPECT_EQ(evaluate(source).message, evaluationFailed) << source;

    const QByteArray answer = answering("'a'");
    for (const QByteArray& source : {QByteArray(), "globalThis.__dravlinHandle = async request => {" + answer + "}",
             R"(JSON.stringify = () => `{"protocolVersion":1,"requestID":"req-1","status":"success","results":)"
             R"([{"title":"\ud800"}]}`; globalThis.__dravlinHandle = () => 1)"_ba})
        EXPECT_EQ(evaluate(source).message, invalidAnswer) << source.constData();
    for (const QByteArray& handler : {QByteArray("throw 1"), QByteArray("return"), QByteArray("return {}"),
             QByteArray(answer).replace("'a'", "'a'.repeat(1000)"), QByteArray(answer).replace("'a'", "'\\ud800'")})
        EXPECT_EQ(run(handler).message, invalidAnswer) << handler.constData();
    EXPECT_EQ(run(QByteArray(answer).replace("request.requestID", "'req-2'")).message,
        u"SDK JavaScript handler response violated protocol policy."_s);
}

TEST_F(SDKExtensionHostTests, endsWhatNeverWould)
{
#ifdef __SANITIZE_ADDRESS__
    GTEST_SKIP() << "The runner has no limit of its memory then";
#endif
    for (const char* handler :
        {"const f = () => f(); f()", "const all = []; for (;;) all.push(new Uint8Array(1e7).fill(1))"}) {
        const ExtensionSDKHostResponseV1 response = run(handler);
        EXPECT_EQ(response.status, Status::failed) << handler;
        EXPECT_EQ(response.message, invalidAnswer) << handler;
    }
    // What a script leaves for later never runs.
    EXPECT_EQ(run("Promise.resolve().then(() => { for (;;); });" + answering("'a'")).status, Status::success);

    request.timeoutMilliseconds = 100;
    const ExtensionSDKHostResponseV1 endless = run("for (;;);");
    EXPECT_EQ(endless.status, Status::timedOut);
    EXPECT_EQ(endless.message, u"SDK extension exceeded its execution budget."_s);
}

TEST_F(SDKExtensionHostTests, leavesNoRunnerBehindWhenItIsStopped)
{
    request.invocation.extensionID = u"e%1"_s.arg(::getpid());
    Files::write(extension.filePath(u"main.js"_s), "for (;;);");
    for (const int signal : {SIGTERM, SIGKILL}) {
        Pipe input;
        const Pipe output, errors;
        const ProcessGroup supervisor({helperPath}, {}, input, output, errors);
        const QByteArray document = Json::encode(request);
        EXPECT_EQ(::write(input.writing.get(), document.data(), std::size_t(document.size())), document.size());
        input.writing = Descriptor();
        EXPECT_TRUE(comesTrue([&] { return isRunning(); }));
        supervisor.signalLeader(signal);
        EXPECT_TRUE(comesTrue([&] { return !isRunning(); }));
        if (signal == SIGTERM) {
            QByteArray answer;
            EXPECT_TRUE(comesTrue([&] { return !(answer = output.take()).isEmpty(); }));
            const auto response = Json::decode<ExtensionSDKHostResponseV1>(answer);
            EXPECT_EQ(response.status, Status::rejected);
            EXPECT_EQ(response.message, u"SDK host request was cancelled."_s);
        }
    }
}

TEST_F(SDKExtensionHostTests, refusesWhatBreaksItsBounds)
{
    Files::write(extension.filePath(u"main.js"_s), "1");
    const auto refusal = [this](const QByteArray& input, int exitCode, const QStringList& arguments = {}) {
        const ExtensionSDKHostResponseV1 response = answerTo(input, exitCode, arguments);
        return response.status == Status::rejected ? response.message : std::nullopt;
    };
    const QStringList asRunner{u"--isolated-javascript-runner-v1"_s};
    const QByteArray sound = Json::encode(request);
    EXPECT_EQ(answerTo(sound.leftJustified(1'048'576)).status, Status::failed);
    EXPECT_EQ(refusal(sound.leftJustified(1'048'577), 64), u"Invalid SDK host request."_s);
    EXPECT_EQ(refusal("{}", 64, asRunner), u"Invalid SDK runner request."_s);
    request.timeoutMilliseconds = 99;
    EXPECT_EQ(refusal(Json::encode(request), 64), u"SDK host request was rejected by policy."_s);
    EXPECT_EQ(refusal(Json::encode(request), 64, asRunner), u"SDK runner request was rejected by policy."_s);
    request.timeoutMilliseconds = 30'000;

    const QDir folder(extension.path());
    folder.mkdir(u"inner.js"_s);
    QFile::link(folder.filePath(u"main.js"_s), folder.filePath(u"link.js"_s));
    QFile::link(folder.path(), folder.filePath(u"folder"_s));
    const auto refusalOf = [&](const QString& entrypoint, const QString& root = {}) {
        request.entrypoint = entrypoint;
        request.extensionRootPath = folder.path() + root;
        return refusal(Json::encode(request), 0);
    };
    const auto uncontained = u"SDK entrypoint failed containment checks."_s;
    for (const QString& entrypoint : {u"missing.js"_s, u"inner.js"_s, u"link.js"_s, u"folder/main.js"_s})
        EXPECT_EQ(refusalOf(entrypoint), uncontained) << entrypoint.toStdString();
    EXPECT_EQ(refusalOf(u"main.js"_s, u"/folder/"_s), uncontained);

    const auto unusable = u"SDK entrypoint source is unavailable or outside the source budget."_s;
    for (const QByteArray& source : {QByteArray(1'048'577, ' '), QByteArray("'\377'")}) {
        Files::write(folder.filePath(u"main.js"_s), source);
        EXPECT_EQ(refusalOf(u"main.js"_s), unusable);
    }
}

// The helper program itself, with requests that Dravlin would and wouldn't send.
#include "DravlinExtensions/Catalogs/ExtensionTesting.h"
#include "Extensions/ExtensionEnvironment.h"
#include "Extensions/ExtensionHostProtocol.h"
#include "Processes/ChildProgram.h"
#include "Support/Programs.h"

#include <sys/resource.h>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;
using Status = ExtensionExecutionStatus;

namespace {

class ExtensionHostTests : public ExtensionTesting {
protected:
    static ChildProgramResult start(const QStringList& commandLine, const QByteArray& input)
    {
        return ChildProgram{.program = commandLine.first(),
            .arguments = commandLine.mid(1),
            .input = input,
            .timeLimit = 60s,
            .maximumOutputBytes = ExtensionHostResponse::maximumBytes}
            .run();
    }

    static ExtensionHostResponse answerTo(const QByteArray& input, const QStringList& commandLine = {helperPath})
    {
        const ChildProgramResult result = start(commandLine, input);
        EXPECT_EQ(result.exitCode, 0);
        EXPECT_EQ(result.errorOutput, "");
        return Json::decode<ExtensionHostResponse>(result.output);
    }

    ExtensionHostResponse run(const QByteArray& script)
    {
        install(u"e"_s, {}, script);
        return answerTo(Json::encode(request));
    }

    // For a script that is to run out of time, but not before it has got ready and printed so.
    ExtensionHostResponse runOutOfTime(const QByteArray& script)
    {
        for (request.timeoutMilliseconds = 200;; request.timeoutMilliseconds *= 2) {
            const ExtensionHostResponse response = run(script);
            if (response.status != Status::timedOut || !response.output.isEmpty())
                return response;
        }
    }

    static bool ends(const QString& process)
    {
        return process.toInt() > 0 && comesTrue([&] {
            QFile state(u"/proc/%1/stat"_s.arg(process));
            return !state.open(QFile::ReadOnly) || state.readAll().contains(") Z ");
        });
    }

    const QDir root = install(u"e"_s, {});
    ExtensionHostRequest request{.extensionID = u"e"_s,
        .commandID = u"c"_s,
        .extensionRootPath = root.path(),
        .executableRelativePath = u"run"_s,
        .timeoutMilliseconds = 30'000,
        .maxOutputBytes = 1024};
};

}

TEST_F(ExtensionHostTests, programGetsItsArgumentsItsFolderAndNothingOfOurs)
{
    request.arguments = {u"-x"_s, u""_s};
    request.query = u"a  b; $(id) `id` 'é\" *\n\\"_s;
    EXPECT_EQ(run(R"(printf '[%s]' "$@")").output, u"[-x][][%1]"_s.arg(*request.query));
    request.query.reset();
    EXPECT_EQ(run("echo $#; cat; pwd -P").output, "2\n"_L1 + root.canonicalPath());
    const QString locale = extensionEnvironment().value(u"LC_ALL"_s);
    EXPECT_EQ(run(R"(tr '\0' ' ' </proc/$$/environ)").output,
        u"DRAVLIN_COMMAND_ID=c DRAVLIN_EXTENSION_ID=e LANG=en_US.UTF-8 LC_ALL=%1 PATH=/usr/bin:/bin"_s.arg(locale));
    request.query = u"Grüße"_s;
    EXPECT_EQ(run(R"(echo "$3" | sed 's/^\(...\).*/\1/')").output, u"Grü"_s) << "it counts bytes";

    // Started with an open file, and with signals ignored. The listing itself opens number 3.
    install(u"e"_s, {}, "ls /proc/self/fd; sh -c 'kill -PIPE $$'; exit $?");
    const auto response = answerTo(Json::encode(request),
        {u"sh"_s, u"-c"_s, u"exec env --ignore-signal=CHLD,PIPE \"$0\" 7</dev/null"_s, helperPath});
    EXPECT_EQ(response.output, u"0\n1\n2\n3"_s);
    EXPECT_EQ(response.exitCode, 141);
}

TEST_F(ExtensionHostTests, tellsHowTheProgramEnded)
{
    const ExtensionHostResponse success = run(R"(printf '\n a\377b \n'; echo warning >&2)");
    EXPECT_EQ(success,
        (ExtensionHostResponse{.status = Status::success,
            .exitCode = 0,
            .output = u"a\uFFFDb"_s,
            .errorOutput = u"warning"_s,
            .durationMilliseconds = success.durationMilliseconds}));

    for (const auto& [script, code] : {std::pair{"exit 3", 3}, {"kill -USR1 $$", 138}}) {
        const ExtensionHostResponse response = run(script);
        EXPECT_EQ(response.status, Status::failed);
        EXPECT_EQ(response.message, u"Extension command exited with code %1."_s.arg(code));
    }

    writeProgram(root.filePath(u"run"_s), "echo no interpreter is named");
    const ExtensionHostResponse unusable = answerTo(Json::encode(request));
    EXPECT_EQ(unusable.exitCode, 126);
    EXPECT_EQ(unusable.errorOutput, u"Extension executable could not be launched."_s);
}

TEST_F(ExtensionHostTests, endsAProgramThatRunsOutOfTime)
{
    const std::pair<QByteArray, int> cases[] = {
        {"sleep 100 & echo $!; exec sleep 100", 143},
        {"trap '' TERM; sleep 100 & echo $!; wait", 137},
        {"trap '' TERM; yes >&2 & echo $!; wait", 137},
    };
    for (const auto& [script, code] : cases) {
        SCOPED_TRACE(script.constData());
        const ExtensionHostResponse response = runOutOfTime(script);
        EXPECT_EQ(response.status, Status::timedOut);
        EXPECT_EQ(response.message, u"Extension command exceeded its timeout."_s);
        EXPECT_EQ(response.exitCode, code);
        EXPECT_TRUE(ends(response.output));
    }
}

TEST_F(ExtensionHostTests, leavesNothingRunning)
{
    const ExtensionHostResponse response = run("trap '' TERM; sleep 100 & echo $!");
    EXPECT_EQ(response.status, Status::success);
    EXPECT_TRUE(ends(response.output));

    install(u"e"_s, {}, "sleep 100 & printf $! >child; kill -KILL $PPID; wait");
    EXPECT_EQ(start({helperPath}, Json::encode(request)).exitCode, std::nullopt);
    EXPECT_TRUE(ends(QString::fromUtf8(Files::read(root.filePath(u"child"_s), 100))));

    install(u"e"_s, {}, "trap ': >tidied; exit' TERM; sleep 100 & kill -TERM $PPID; wait");
    EXPECT_EQ(start({helperPath}, Json::encode(request)).exitCode, std::nullopt);
    EXPECT_TRUE(root.exists(u"tidied"_s));
}

// Polling that never sleeps would use the whole second.
TEST_F(ExtensionHostTests, sleepsWhileAProgramWithoutOutputRuns)
{
    const auto processorTime = [] {
        rusage usage;
        ::getrusage(RUSAGE_CHILDREN, &usage);
        return std::chrono::seconds(usage.ru_utime.tv_sec + usage.ru_stime.tv_sec)
            + std::chrono::microseconds(usage.ru_utime.tv_usec + usage.ru_stime.tv_usec);
    };
    const auto cost = [&](const char* script) {
        const auto before = processorTime();
        EXPECT_EQ(run(script).status, Status::success);
        return processorTime() - before;
    };
    const auto costOfStarting = cost("exec >&- 2>&-"); // under the sanitizers, some 300 ms on a busy machine
    EXPECT_LT(cost("exec >&- 2>&-; sleep 1"), costOfStarting + 500ms);
}

TEST_F(ExtensionHostTests, floodIsCutAndStillASuccess)
{
    const ExtensionHostResponse gigabyte = run("echo first; head -c 1G /dev/zero");
    EXPECT_EQ(gigabyte.status, Status::success);
    EXPECT_EQ(gigabyte.output, "first\n"_L1 + QString(1018, QChar::Null));
    EXPECT_TRUE(gigabyte.outputTruncated);

    request.maxOutputBytes = 1'048'576;
    const ExtensionHostResponse errors = run("head -c 1M /dev/zero >&2");
    EXPECT_EQ(errors.errorOutput.size(), 262'144);
    EXPECT_TRUE(errors.outputTruncated);

    // All within their limits as bytes, but not as JSON.
    const std::pair<QByteArray, QString> cases[] = {{"head -c 1M /dev/zero", u"\0"_s},
        {R"(head -c 1M /dev/zero | tr '\0' '\377')", u"\uFFFD"_s},
        {R"(head -c 256K /dev/zero >&2; yes 😀 | tr -d '\n' | head -c 1000000; printf x)", u"😀"_s}};
    for (const auto& [script, character] : cases) {
        const ExtensionHostResponse response = run(script);
        EXPECT_EQ(response.status, Status::success);
        EXPECT_TRUE(response.outputTruncated && response.output.endsWith(character));
        EXPECT_GT(Json::encode(response).size(), 2'080'000);
    }
}

TEST_F(ExtensionHostTests, refusesWhatBreaksItsBounds)
{
    const auto refusal = [](const QByteArray& input, const QStringList& commandLine = {helperPath}) {
        const ExtensionHostResponse response = answerTo(input, commandLine);
        return response.status == Status::rejected ? response.message : std::nullopt;
    };
    request.query = u"e\u0301"_s.repeated(16'384);
    const QByteArray sound = Json::encode(request);
    EXPECT_EQ(answerTo(sound.leftJustified(1'048'576)).status, Status::success);
    EXPECT_EQ(refusal(sound.leftJustified(1'048'577)), u"Request exceeds the 1 MiB protocol limit."_s);
    EXPECT_EQ(refusal("{}"), u"Invalid extension-host request."_s);
    EXPECT_EQ(refusal(sound, {u"bash"_s, u"-c"_s, u"exec -a sh \"$0\""_s, helperPath}),
        u"Extension host executable path is unavailable."_s);

    QFile::link(install(u"e2"_s, {}).filePath(u"run"_s), root.filePath(u"out"_s));
    root.mkdir(u"folder"_s);
    QList<ExtensionHostRequest> broken;
    const auto changed = [&]() -> ExtensionHostRequest& { return broken.emplace_back(request); };
    changed().protocolVersion = 2;
    changed().timeoutMilliseconds = 30'001;
    changed().maxOutputBytes = 1023;
    changed().arguments = QStringList(33, QString());
    changed().arguments = {u"a\0b"_s};
    changed().query = u"a\0b"_s;
    changed().query = QString(16'385, u'a');
    changed().extensionRootPath += u"\0/elsewhere"_s;
    for (const QString& program : {u"../e/run"_s, u"out"_s, u"folder"_s, u"manifest.json"_s, u"missing"_s})
        changed().executableRelativePath = program;
    for (qsizetype index = 0; index < broken.size(); ++index) {
        const QByteArray input = Json::encode(broken[index]);
        EXPECT_EQ(refusal(input), u"Request violates extension runtime bounds or root containment."_s) << index;
        const ChildProgramResult runner = start({helperPath, u"--isolated-runner-v1"_s}, input);
        EXPECT_EQ(runner.exitCode, 125) << index;
        EXPECT_EQ(runner.errorOutput, "Invalid isolated runner request.\n") << index;
    }
}

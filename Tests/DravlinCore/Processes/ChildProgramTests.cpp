#include "Processes/ChildProgram.h"

#include "Base/Descriptor.h"
#include "Base/Files.h"
#include "Support/Programs.h"
#include "Support/Testing.h"

#include <QDir>
#include <QFile>

#include <csignal>
#include <ctime>
#include <future>
#include <sys/wait.h>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

namespace {

ChildProgram program(const QString& name, const QStringList& arguments = {})
{
    return {.program = name, .arguments = arguments, .timeLimit = 1min};
}

ChildProgram script(const char* text) { return program(u"sh"_s, {u"-c"_s, QString::fromUtf8(text)}); }

std::optional<ChildProgramError> failureOf(const ChildProgram& child, std::stop_token stop = {})
{
    return errorOf<ChildProgramError>([&] { child.run(stop); });
}

// An orphan that was killed may wait long for somebody to reap it.
bool ends(const QByteArray& processID)
{
    return processID.toInt() > 0 && comesTrue([&] {
        QFile status(QString::fromUtf8("/proc/" + processID + "/stat"));
        return !status.open(QIODevice::ReadOnly) || status.readAll().contains(") Z ");
    });
}

class ChildProgramTests : public testing::Test {
    void TearDown() override { EXPECT_EQ(::waitpid(-1, nullptr, WNOHANG), -1) << "a child wasn't reaped"; }
};

}

TEST_F(ChildProgramTests, passesMoreBytesBothWaysThanAPipeHolds)
{
    ChildProgram child = script("tee /dev/stderr; exit 3");
    for (int number = 0; number < 300'000; ++number)
        child.input += QByteArray::number(number) + '\0';
    child.maximumOutputBytes = child.input.size();
    const ChildProgramResult result = child.run();
    EXPECT_EQ(result.exitCode, 3);
    EXPECT_TRUE(result.output == child.input);
    EXPECT_EQ(result.errorOutput, child.input.first(512));

    --child.maximumOutputBytes;
    EXPECT_EQ(failureOf(child), ChildProgramError::outputTooLarge);
}

TEST_F(ChildProgramTests, passesArgumentsAndVariablesAsTheyAre)
{
    EXPECT_EQ(program(u"printf"_s, {u"[%s]"_s, u"$HOME; *"_s, {}, u"é \"'\n"_s}).run().output, "[$HOME; *][][é \"'\n]");

    ChildProgram child = program(u"env"_s);
    EXPECT_TRUE(child.run().output.contains("HOME=" + qgetenv("HOME")));
    child.environment.clear();
    EXPECT_EQ(child.run().output, "");
    child.environment.insert(u"ONLY"_s, u"this"_s);
    EXPECT_EQ(child.run().output, "ONLY=this\n");
}

TEST_F(ChildProgramTests, passesOnNoOpenFileAndNoSettingForSignals)
{
    const Descriptor inheritable(::dup(STDIN_FILENO));
    EXPECT_EQ(script("ls /proc/$$/fd; true").run().output, "0\n1\n2\n");

    sigset_t blocked, usualMask;
    ::sigemptyset(&blocked);
    ::sigaddset(&blocked, SIGTERM);
    ::pthread_sigmask(SIG_BLOCK, &blocked, &usualMask);
    const auto usualAction = ::signal(SIGPIPE, SIG_IGN);
    EXPECT_EQ(script("kill -TERM $$").run().exitCode, std::nullopt);
    EXPECT_EQ(script("kill -PIPE $$").run().exitCode, std::nullopt);
    ::signal(SIGPIPE, usualAction);
    ::pthread_sigmask(SIG_SETMASK, &usualMask, nullptr);

    ::signal(SIGCHLD, SIG_IGN);
    EXPECT_EQ(script("exit 4").run().exitCode, 4);
}

TEST_F(ChildProgramTests, saysWhyAProgramDoesNotStart)
{
    const QString text = QDir::home().filePath(u"for a shell"_s);
    Files::write(text, "true\n");
    QFile::setPermissions(text, QFile::ReadOwner | QFile::ExeOwner);
    EXPECT_EQ(failureOf(program(u"dravlin-has-no-such-program"_s)), ChildProgramError::notFound);
    for (const ChildProgram& child : {program(text), program(QDir::homePath()), program(u"true"_s, {u"a\0b"_s})})
        EXPECT_EQ(failureOf(child), ChildProgramError::notStarted) << child.program.toStdString();
}

TEST_F(ChildProgramTests, sleepsAndSurvivesWhileAProgramHasClosedItsStreams)
{
    ::signal(SIGPIPE, SIG_DFL);
    ChildProgram child = script("exec <&- >&- 2>&-; sleep 0.5");
    child.input = QByteArray(1 << 20, 'x');
    const std::clock_t before = std::clock();
    EXPECT_EQ(child.run().exitCode, 0);
    EXPECT_LT(std::clock() - before, CLOCKS_PER_SEC / 10);
}

TEST_F(ChildProgramTests, endsAProgramAtItsLimits)
{
    const std::tuple<const char*, std::chrono::milliseconds, ChildProgramError> cases[] = {
        {"sleep 1000", 100ms, ChildProgramError::timedOut},
        {"trap '' TERM; sleep 1000", 100ms, ChildProgramError::timedOut},
        {"trap '' TERM; yes >&2", 100ms, ChildProgramError::timedOut},
        {"trap '' TERM; yes", 1h, ChildProgramError::outputTooLarge},
    };
    for (const auto& [text, timeLimit, failure] : cases) {
        ChildProgram child = script(text);
        child.timeLimit = timeLimit;
        child.timeToEnd = 50ms;
        EXPECT_EQ(failureOf(child), failure) << text;
    }
}

TEST_F(ChildProgramTests, neitherWaitsForNorLeavesWhatAProgramStarted)
{
    const ChildProgramResult result = script("trap '' TERM; sleep 1000 & printf $!").run();
    EXPECT_EQ(result.exitCode, 0);
    EXPECT_TRUE(ends(result.output));

    enum class Listener { failed };
    QByteArray started;
    ChildProgram child = script("sleep 1000 & echo $!; wait");
    child.onLine = [&](const QByteArray& line) {
        started = line;
        throw Error(Listener::failed);
    };
    EXPECT_EQ(errorOf<Listener>([&] { child.run(); }), Listener::failed);
    EXPECT_TRUE(ends(started));
}

TEST_F(ChildProgramTests, hearsTheLastWordsOfAProgramThatIsStopped)
{
    std::stop_source stop;
    std::promise<void> listening;
    QByteArrayList lines;
    ChildProgram child = script("trap 'printf \"last\\nhalf\"; exit' TERM; sleep 1000 & echo first; wait");
    child.timeLimit.reset();
    child.timeToEnd = 1h;
    child.onLine = [&](const QByteArray& line) {
        if (lines << line; lines.size() == 1)
            listening.set_value();
    };
    auto failure = std::async(std::launch::async, [&] { return failureOf(child, stop.get_token()); });
    listening.get_future().wait();
    stop.request_stop();
    EXPECT_EQ(failure.get(), ChildProgramError::cancelled);
    EXPECT_EQ(lines, QByteArrayList({"first", "last"}));

    EXPECT_EQ(failureOf(program(u"never-looked-for"_s), stop.get_token()), ChildProgramError::cancelled);
}

TEST_F(ChildProgramTests, killsAProgramWhoseLastWordsNobodyWants)
{
    std::stop_source stop, abandoned;
    ChildProgram child = script("trap 'echo stopped' TERM; echo started; while true; do sleep 0.01; done");
    child.timeToEnd = 1h;
    child.abandoned = abandoned.get_token();
    child.onLine = [&](const QByteArray& line) { (line == "started" ? stop : abandoned).request_stop(); };
    EXPECT_EQ(failureOf(child, stop.get_token()), ChildProgramError::cancelled);
}

TEST_F(ChildProgramTests, limitsEachLineOfAProgramThatTalks)
{
    QByteArrayList lines;
    ChildProgram child = script("printf 'one\\n\\nfour\\nthree\\ntwo\\n'");
    child.maximumOutputBytes = 4;
    child.onLine = [&](const QByteArray& line) { lines << line; };
    EXPECT_EQ(failureOf(child), ChildProgramError::outputTooLarge);
    EXPECT_EQ(lines, QByteArrayList({"one", "", "four"}));
}

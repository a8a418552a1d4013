// Measures the launcher from outside, as people feel it, and fails where it is far from its aims. Another build of
// Dravlin, given as the argument, is measured in the same minutes, since times differ from hour to hour. With "--brief"
// it takes a minute or two.
#include "Clipboard/ClipboardStorage.h"
#include "DravlinApp/Launcher/FilledExtensions.h"
#include "DravlinApp/Launcher/FilledHome.h"
#include "Processes/ChildProgram.h"
#include "Support/DesktopUser.h"
#include "Support/RunningBuild.h"

#include <QApplication>
#include <QClipboard>
#include <QLineEdit>
#include <QThread>
#include <QTimer>

#include <algorithm>
#include <cstdio>
#include <cstdlib>

using namespace Qt::StringLiterals;
using namespace std::literals;
using Key = DesktopUser::Key;
using Milliseconds = DesktopUser::Milliseconds;

namespace {

const QList<xcb_keysym_t> hotKey = {Key::alt, Key::space};

bool isBrief = false;
bool isContent = true;

int rounds(int usual) { return isBrief ? usual / 5 : usual; }

// Ends the line of a measure.
void compare(double measured, double aim)
{
    const bool isFault = measured > 10 * aim;
    isContent = isContent && !isFault;
    std::puts(isFault ? "  is far too much" : "");
    std::fflush(stdout);
}

// How many programs want each processor.
double crowd()
{
    double wanted = 0;
    ::getloadavg(&wanted, 1);
    return std::max(1.0, wanted / QThread::idealThreadCount());
}

void print(const char* what, std::vector<Milliseconds> times, double aim)
{
    std::sort(times.begin(), times.end());
    const auto part = [&](double share) { return times.at(std::size_t(share * double(times.size()))).count(); };
    std::printf("%-40s %8.1f ms %8.1f ms %8.0f ms", what, part(0.5), part(0.95), aim);
    compare(part(0.5), aim * crowd());
}

constexpr std::chrono::minutes patience(1);

// For what must come, however busy the machine is.
Milliseconds timeTo(
    const char* what, DesktopUser& user, const std::function<void()>& act, Milliseconds calm = DesktopUser::usualCalm)
{
    const auto time = user.timeToPictureAfter(act, calm, patience);
    if (!time)
        qFatal("Waited a minute for %s", what);
    return *time;
}

Milliseconds openLauncher(DesktopUser& user)
{
    return timeTo("the launcher to open", user, [&] { user.press(hotKey); });
}

void closeLauncher(DesktopUser& user)
{
    timeTo("the launcher to close", user, [&] { user.press({Key::escape}); });
}

void measureStarts(DesktopUser& user, const QList<Build>& builds)
{
    std::vector<std::vector<Milliseconds>> times(builds.size());
    for (int round = 0; round < rounds(20); ++round) {
        for (std::size_t build = 0; build < times.size(); ++build)
            times[build].push_back(RunningBuild(user, builds[qsizetype(build)]).timeToReady());
    }
    for (std::size_t build = 0; build < times.size(); ++build)
        print((builds[qsizetype(build)].name + "start to ready").c_str(), times[build], 100);
}

void measureOpening(DesktopUser& user, const Build& build)
{
    std::vector<Milliseconds> times;
    while (std::ssize(times) < rounds(100)) {
        times.push_back(openLauncher(user));
        closeLauncher(user);
    }
    print((build.name + "hot key to painted panel").c_str(), times, 25);
}

void measureTyping(DesktopUser& user, const Build& build)
{
    constexpr Milliseconds typingPause(55); // in which the launcher waits for the next keystroke
    std::vector<Milliseconds> times;
    const QByteArrayList words{"report", "budget", "photo", "the", "music", "invoice", "window", "mail", "project",
        "code", "holiday", "time", "game", "script", "left", "settings", "number", "cache"};
    for (const QByteArray& word : words.first(rounds(int(words.size())))) {
        openLauncher(user);
        times.push_back(timeTo("the first results", user, [&] { user.press({xcb_keysym_t(word[0])}); }) - typingPause);
        for (const char letter : word.sliced(1)) {
            if (const auto time = user.timeToPicture({xcb_keysym_t(letter)})) // they can be the same
                times.push_back(*time - typingPause);
        }
        closeLauncher(user);
    }
    print((build.name + "keystroke to painted list").c_str(), times, 12);
}

// As a key of the desktop does that runs Dravlin.
void measureSecondStart(DesktopUser& user, const Build& build)
{
    std::vector<Milliseconds> times;
    while (std::ssize(times) < rounds(50)) {
        QProcess second;
        times.push_back(timeTo("the launcher to open", user, [&] { second.start(build.program, {}); }));
        second.waitForFinished();
        closeLauncher(user);
    }
    print((build.name + "starting it again to painted panel").c_str(), times, 40);
}

void measureCopies(const Build& build)
{
    const ClipboardStorage history(ClipboardStoragePaths::applicationSupport(u"com.dravlin.app"_s));
    std::vector<Milliseconds> times;
    while (std::ssize(times) < rounds(50)) {
        const Date before = history.lastCapturedAt();
        const auto start = std::chrono::steady_clock::now();
        QGuiApplication::clipboard()->setText(
            u"%1 copy number %2"_s.arg(start.time_since_epoch().count()).arg(times.size()));
        while (history.lastCapturedAt() == before) {
            if (std::chrono::steady_clock::now() - start > patience)
                qFatal("Waited a minute for a copy to be recorded");
            QCoreApplication::processEvents();
            QThread::usleep(300);
        }
        times.push_back(std::chrono::steady_clock::now() - start);
        QThread::msleep(300 + 7 * times.size()); // somebody reads, and copies at any moment
    }
    print((build.name + "copy to its row in the history").c_str(), times, 50);
}

void look(DesktopUser& user, std::string_view typed)
{
    openLauncher(user);
    for (const char letter : typed)
        user.press({xcb_keysym_t(letter)});
    user.timeToPicture({});
}

void measureScript(DesktopUser& user)
{
    look(user, "greet ada");
    QClipboard* const clipboard = QGuiApplication::clipboard();
    std::vector<Milliseconds> launched, direct;
    while (launched.size() < 100) {
        QEventLoop untilCopied;
        QObject::connect(clipboard, &QClipboard::dataChanged, &untilCopied, &QEventLoop::quit);
        QTimer::singleShot(5s, &untilCopied, [] { qFatal("The script's output didn't come"); });
        auto start = std::chrono::steady_clock::now();
        user.press({Key::enter});
        untilCopied.exec();
        const QString copied = clipboard->text();
        launched.push_back(std::chrono::steady_clock::now() - start);
        user.timeToPicture({}, 0ms); // Dravlin records the copy meanwhile

        start = std::chrono::steady_clock::now();
        const QByteArray printed =
            ChildProgram{.program = greetingScript(), .arguments = {u"ada"_s}, .timeLimit = 5s}.run().output;
        direct.push_back(std::chrono::steady_clock::now() - start);
        if (copied.toUtf8() != printed.trimmed())
            qFatal("Something else was copied");
    }
    user.timeToPicture({Key::escape});
    std::ranges::sort(direct);
    const double alone = direct[direct.size() / 2].count();
    std::printf("%-40s %8.1f ms\n", "a script by itself", alone);
    print("Return to its output being copied", launched, alone + 30);
}

void measureAnswers(DesktopUser& user)
{
    look(user, "zwiebel");
    std::vector<Milliseconds> times;
    while (times.size() < 100) {
        times.push_back(timeTo("the extension's rows", user, [&] { user.press({Key::enter}); }));
        user.timeToPicture({Key::space}); // lists the command again
    }
    user.timeToPicture({Key::escape});
    print("Return to an extension's two rows", times, 100);
}

// Opens and closes each of them twenty times.
void measureToolWindows(DesktopUser& user, const RunningBuild& dravlin)
{
    std::vector<Milliseconds> firstOpenings;
    for (int round = 1; round <= 20; ++round) {
        for (const char* command :
            {"open settings", "keyboard shortcuts", "about dravlin", "ai providers", "ai chat", "ai agent planner",
                "translate text", "dictation", "screen context", "calendar", "contacts", "check for updates",
                "manage workflows", "manage extensions", "new note", "add quicklink", "add snippet"}) {
            look(user, command);
            const auto time = timeTo(
                command, user, [&] { user.press({Key::enter}); }, round == 1 ? 300ms : 50ms);
            if (round == 1)
                firstOpenings.push_back(time);
            while (user.timeToPicture({Key::escape}, 20ms)) { }
        }
        if (round == 1)
            print("Return to a window's first picture", firstOpenings, 100);
        if (round == 1 || round % 10 == 0) {
            dravlin.waitUntilIdle();
            std::printf("memory after each window opened %2d times %7.1f MB\n", round, dravlin.megabytes());
        }
    }
}

void measureMemory(DesktopUser& user, const RunningBuild& dravlin)
{
    constexpr int useCount = 200;
    dravlin.waitUntilIdle();
    std::printf("%-40s %8.1f MB %20.0f MB\n", "memory at rest", dravlin.megabytes(), 85.0);

    QLineEdit field;
    field.show();
    field.activateWindow();
    user.timeToPicture({}, 0ms);
    const Milliseconds calm(20);
    int pasted = 0;
    for (int use = 1; use <= useCount; ++use) {
        field.clear();
        QGuiApplication::clipboard()->setText(u"a copy that is made while Dravlin runs, number %1"_s.arg(use));
        user.timeToPicture(hotKey, calm);
        for (const int letter : {'a' + use % 26, int('e')})
            user.timeToPicture({xcb_keysym_t(letter)}, calm);
        user.press({Key::down});
        user.timeToPicture({Key::escape}, calm);
        user.timeToPicture(hotKey, calm);
        user.timeToPicture({Key::enter}, 150ms);
        pasted += !field.text().isEmpty();
        if (use % (useCount / 4) == 0)
            std::printf("memory after %3d uses %27.1f MB\n", use, dravlin.megabytes());
    }
    std::printf("%d of %d pasted\n", pasted, useCount);
}

void measureRest(const RunningBuild& dravlin)
{
    dravlin.waitUntilIdle();
    QThread::sleep(35); // by then, the threads that its last use has left have ended, which takes time of its own
    const Milliseconds before = dravlin.processorTime();
    const auto wakeUpsBefore = dravlin.wakeUps();
    const int seconds = rounds(60);
    QThread::sleep(seconds);
    qint64 wakeUps = 0;
    for (const auto& [thread, count] : dravlin.wakeUps().asKeyValueRange())
        wakeUps += count - wakeUpsBefore.value(thread);
    const double minutes = seconds / 60.0;
    std::printf("%-40s %8.1f ms %20.0f ms\n", "processor time of an idle minute",
        (dravlin.processorTime() - before).count() / minutes, 10.0);
    std::printf("%-40s %8.0f %24d", "wake-ups in it", double(wakeUps) / minutes, 10);
    compare(double(wakeUps) / minutes, 10);
}

}

int main(int argumentCount, char** arguments)
{
    if (!qEnvironmentVariableIsSet("DRAVLIN_OWN_DESKTOP")) {
        std::fprintf(stderr, "This types and fills the home folder. Run it with Scripts/desktop in front.\n");
        return EXIT_FAILURE;
    }
    const QApplication application(argumentCount, arguments);
    fillHome();
    DesktopUser user;

    QStringList given = application.arguments().sliced(1);
    isBrief = given.removeOne(u"--brief"_s);
    QList<Build> builds = {{"", QStringLiteral(DRAVLIN_PROGRAM)}};
    if (!given.isEmpty())
        builds.append({"  the other build's ", given.first()});

    std::printf("%-40s %11s %11s %11s\n", "", "median", "95 %", "aim");
    measureStarts(user, builds);
    for (const Build& build : builds) {
        const RunningBuild dravlin(user, build);
        dravlin.waitUntilIdle();
        measureOpening(user, build);
        measureTyping(user, build);
        measureSecondStart(user, build);
        measureCopies(build);
        if (!isBrief)
            measureMemory(user, dravlin);
        measureRest(dravlin);
    }
    if (isBrief)
        return isContent ? EXIT_SUCCESS : EXIT_FAILURE;
    const RunningBuild dravlin(user, builds.first());
    dravlin.waitUntilIdle();
    measureScript(user);
    measureAnswers(user);
    measureToolWindows(user, dravlin);
    return isContent ? EXIT_SUCCESS : EXIT_FAILURE;
}

#include "Background/Background.h"

#include "Background/Pause.h"
#include "Base/Files.h"
#include "Support/Testing.h"

#include <QCoreApplication>
#include <QElapsedTimer>
#include <QThread>

#include <dlfcn.h>
#include <latch>

static bool isThreadRefused = false;

// Stands before the system's, also for Qt.
extern "C" int pthread_create(
    pthread_t* thread, const pthread_attr_t* attributes, void* (*begin)(void*), void* argument) noexcept
{
    static const auto create = reinterpret_cast<decltype(&pthread_create)>(::dlsym(RTLD_NEXT, "pthread_create"));
    return isThreadRefused ? EAGAIN : create(thread, attributes, begin, argument);
}

namespace {

// Lets the main thread answer until the condition holds, or a generous time has passed.
bool waitUntil(const std::function<bool()>& condition)
{
    QElapsedTimer timer;
    timer.start();
    while (!condition() && timer.elapsed() < 10'000)
        QCoreApplication::processEvents(QEventLoop::AllEvents, 20);
    return condition();
}

}

TEST(BackgroundTests, answersOnTheMainThread)
{
    QObject asker;
    std::optional<int> answer;
    const auto task = Background::run(
        &asker, Background::Kind::computation,
        [](std::stop_token) { return QThread::currentThread() == QCoreApplication::instance()->thread() ? 0 : 42; },
        [&](std::future<int> result) {
            EXPECT_EQ(QThread::currentThread(), QCoreApplication::instance()->thread());
            answer = result.get();
        });
    EXPECT_TRUE(waitUntil([&] { return answer.has_value(); }));
    EXPECT_EQ(answer, 42);

    std::optional<FileError> failure;
    const auto failing = Background::run(
        &asker, Background::Kind::longWait, [](std::stop_token) { throw Error(FileError::notFound, {QString()}); },
        [&](std::future<void> result) { failure = errorOf<FileError>([&] { result.get(); }); });
    EXPECT_TRUE(waitUntil([&] { return failure.has_value(); }));
    EXPECT_EQ(failure, FileError::notFound);
}

// Which way the interest in an answer ends makes no difference: none comes, though the work may finish.
TEST(BackgroundTests, answersNobodyWhoLostInterest)
{
    enum class End { askerGone, cancelled, superseded, dropped };
    for (const End end : {End::askerGone, End::cancelled, End::superseded, End::dropped}) {
        auto asker = std::make_unique<QObject>();
        std::latch hasStarted(1);
        std::promise<void> mayFinish;
        std::atomic<bool> wasToldToStop = false;
        bool isAnswered = false;
        auto task = std::make_unique<Background::Task>(Background::run(
            asker.get(), Background::Kind::longWait,
            [&](std::stop_token stop) {
                hasStarted.count_down();
                mayFinish.get_future().wait();
                wasToldToStop = stop.stop_requested();
            },
            [&](std::future<void>) { isAnswered = true; }));
        hasStarted.wait();
        switch (end) {
        case End::askerGone:
            asker.reset();
            break;
        case End::cancelled:
            task->cancel();
            break;
        case End::superseded:
            *task = Background::Task();
            break;
        case End::dropped:
            task.reset();
            break;
        }
        mayFinish.set_value();

        QObject witness;
        bool isNextAnswered = false;
        QThread::msleep(20);
        const auto next = Background::run(
            &witness, Background::Kind::longWait, [](std::stop_token) {},
            [&](std::future<void>) { isNextAnswered = true; });
        EXPECT_TRUE(waitUntil([&] { return isNextAnswered; }));
        EXPECT_FALSE(isAnswered) << int(end);
        EXPECT_EQ(wasToldToStop, end != End::askerGone);
    }
}

// Pixmaps, timers and widgets must not end on another thread.
TEST(BackgroundTests, endsWhatAnAnswerHoldsOnTheMainThread)
{
    struct Held {
        std::atomic<int>& strayCount;
        ~Held() { strayCount += QThread::currentThread() != QCoreApplication::instance()->thread(); }
    };
    QObject asker;
    std::atomic<int> strayCount = 0;
    for (int round = 0; round < 5000; ++round) { // the worker is still busy with its side of the answer now and then
        bool isAnswered = false;
        const auto task = Background::run(
            &asker, Background::Kind::computation, [](std::stop_token) {},
            [&, held = std::make_shared<Held>(strayCount)](std::future<void>) { isAnswered = true; });
        while (!isAnswered)
            QCoreApplication::processEvents();
    }
    EXPECT_EQ(strayCount, 0);
}

// Somebody may still hold a task when the application ends, work may start more work, and what only reads may hang.
TEST(BackgroundTests, letsTheApplicationEnd)
{
    GTEST_FLAG_SET(death_test_style, "threadsafe");
    const auto endApplication = [] {
        auto* asker = new QObject;
        const auto untilStopped = [asker](std::stop_token stop) {
            while (!stop.stop_requested())
                QThread::msleep(1);
            Background::run(
                asker, Background::Kind::computation, [](std::stop_token) { QThread::msleep(5); },
                [](std::future<void>) {})
                .letFinish();
        };
        const auto held = Background::run(asker, Background::Kind::longWait, untilStopped, [](std::future<void>) {});
        const auto hanging = Background::run(
            asker, Background::Kind::computation, [](std::stop_token) { std::promise<void>().get_future().wait(); },
            [](std::future<void>) {});
        const auto untilQuitting = [](std::stop_token) { pause(std::chrono::hours(1), Background::quitting()); };
        Background::run(asker, Background::Kind::longWait, untilQuitting, [](std::future<void>) {}).letFinish();
        QCoreApplication::instance()->~QCoreApplication();
        std::_Exit(0);
    };
    EXPECT_EXIT(endApplication(), testing::ExitedWithCode(0), "");
}

// Qt's pool forgets such work, and what the user has saved must still get to the disk.
TEST(BackgroundTests, finishesAtTheEndWhatGotNoThread)
{
    GTEST_FLAG_SET(death_test_style, "threadsafe");
    const auto endApplication = [] {
        bool isDone = false;
        QObject asker;
        isThreadRefused = true;
        Background::run(&asker, Background::Kind::longWait, [&](std::stop_token) { isDone = true; }).letFinish();
        isThreadRefused = false;
        QCoreApplication::instance()->~QCoreApplication();
        std::_Exit(isDone ? 0 : 1);
    };
    EXPECT_EXIT(endApplication(), testing::ExitedWithCode(0), "");
}

// Libraries that clean up behind main() would crash with a thread that ends at the same time.
TEST(BackgroundTests, endsNoThreadBehindMain)
{
    GTEST_FLAG_SET(death_test_style, "threadsafe");
    struct EndOfThread {
        ~EndOfThread() { std::_Exit(1); }
        bool isAwaited = false;
    };
    const auto endProgram = [] {
        QObject asker;
        bool isAnswered = false;
        Background::run(
            &asker, Background::Kind::computation,
            [](std::stop_token) {
                static thread_local EndOfThread end;
                end.isAwaited = true;
            },
            [&](std::future<void>) { isAnswered = true; })
            .letFinish();
        waitUntil([&] { return isAnswered; });
        std::exit(0);
    };
    EXPECT_EXIT(endProgram(), testing::ExitedWithCode(0), "");
}

TEST(BackgroundTests, finishesWhatMustBeDone)
{
    QObject asker;
    bool isAnswered = false;
    Background::run(
        &asker, Background::Kind::computation, [](std::stop_token stop) { return stop.stop_requested(); },
        [&](std::future<bool> wasStopped) { isAnswered = !wasStopped.get(); })
        .letFinish();
    EXPECT_TRUE(waitUntil([&] { return isAnswered; }));
}

TEST(BackgroundTests, longWaitsDoNotHoldUpComputations)
{
    QObject asker;
    std::promise<void> mayFinish;
    const auto finish = mayFinish.get_future().share();
    std::vector<Background::Task> waits;
    for (int index = 0; index < 100; ++index)
        waits.push_back(Background::run(
            &asker, Background::Kind::longWait, [finish](std::stop_token) { finish.wait(); },
            [](std::future<void>) {}));
    bool isAnswered = false;
    const auto search = Background::run(
        &asker, Background::Kind::computation, [](std::stop_token) {}, [&](std::future<void>) { isAnswered = true; });
    EXPECT_TRUE(waitUntil([&] { return isAnswered; }));
    mayFinish.set_value();
}

#include "Clipboard/ClipboardMonitor.h"

#include "Support/Testing.h"

#include <future>
#include <semaphore>
#include <stdexcept>

using namespace std::chrono_literals;

namespace {

struct ChangeCounts : PasteboardChangeCountSource {
    std::function<qint64()> answer;

    qint64 currentChangeCount() override { return answer(); }
};

const Date moment(123s);
const ClipboardMonitorTiming frozen{[] { return moment; }, [](std::chrono::milliseconds, std::stop_token) {}};

QList<qint64> endedSnapshots(ClipboardMonitor& monitor)
{
    monitor.finish();
    QList<qint64> changeCounts;
    while (const auto snapshot = monitor.snapshots()->next({})) {
        EXPECT_EQ(snapshot->observedAt, moment);
        changeCounts.append(snapshot->changeCount);
    }
    return changeCounts;
}

}

TEST(ClipboardMonitorTests, tellsEachChangeOnce)
{
    constexpr qint64 failure = -1;
    const struct {
        const char* name;
        QList<qint64> answers;
        ClipboardMonitorConfiguration configuration;
        QList<qint64> snapshots;
        ClipboardMonitorStatus status;
    } cases[] = {
        {"baseline first", {5, 5, 6, 6, 4}, {}, {6, 4}, {false, 4, 2, 0, 0}},
        {"initial contents too", {5, 5, 6}, {.emitInitialSnapshot = true}, {5, 6}, {false, 6, 2, 0, 0}},
        {"failures between", {failure, 5, failure, 6}, {}, {6}, {false, 6, 1, 0, 2}},
        {"nothing but failures", {failure, failure}, {.emitInitialSnapshot = true}, {}, {false, {}, 0, 0, 2}},
        {"nobody reads", {0, 1, 2, 3}, {.bufferCapacity = 1}, {3}, {false, 3, 3, 2, 0}},
    };
    for (const auto& [name, answers, configuration, snapshots, status] : cases) {
        ChangeCounts source;
        ClipboardMonitor monitor(source, configuration, frozen);
        for (const qint64 answer : answers) {
            source.answer = [answer] { return answer == failure ? throw std::runtime_error("no answer") : answer; };
            monitor.pollOnce();
        }
        EXPECT_EQ(monitor.status(), status) << name;
        EXPECT_EQ(endedSnapshots(monitor), snapshots) << name;

        source.answer = [] { return 99; };
        monitor.pollOnce();
        EXPECT_EQ(monitor.status().lastObservedChangeCount, 99);
        EXPECT_EQ(monitor.status().emittedSnapshotCount, status.emittedSnapshotCount) << "after its end";
    }
}

// An answer that comes late may be older than the last one; taken for a change, it would be followed by another.
TEST(ClipboardMonitorTests, passesOverAnAnswerThatAnotherOvertook)
{
    ChangeCounts source;
    ClipboardMonitor monitor(source, {}, frozen);
    int callCount = 0;
    source.answer = [&] {
        const int call = ++callCount;
        if (call == 2)
            monitor.pollOnce();
        return call <= 2 ? 5 : 6;
    };
    for (int poll = 0; poll < 3; ++poll)
        monitor.pollOnce();
    EXPECT_EQ(endedSnapshots(monitor), QList<qint64>({6}));
}

TEST(ClipboardMonitorTests, goesOnWhereItStopped)
{
    std::atomic<qint64> changeCount = 1;
    std::counting_semaphore polls(0);
    ChangeCounts source;
    source.answer = [&] {
        const qint64 answer = changeCount;
        polls.release(); // lets the test change the count
        return answer;
    };
    ClipboardMonitor monitor(source, {.pollInterval = 1h});
    monitor.start();
    monitor.start();
    polls.acquire();
    EXPECT_TRUE(monitor.status().isRunning);
    monitor.stop();
    EXPECT_FALSE(monitor.status().isRunning);
    changeCount = 2;
    monitor.start();
    EXPECT_EQ(monitor.snapshots()->next({})->changeCount, 2);
    polls.acquire();
    EXPECT_FALSE(polls.try_acquire()) << "one thread, which sleeps";
}

TEST(ClipboardMonitorTests, stopsWhileItsSourceHangs)
{
    std::promise<void> end;
    std::binary_semaphore hasAsked(0);
    std::atomic<bool> isHungUp = false;
    ChangeCounts source;
    source.answer = [&, ended = end.get_future().share()] {
        hasAsked.release();
        isHungUp = ended.wait_for(10s) == std::future_status::timeout;
        return 1;
    };
    ClipboardMonitor monitor(source, {.pollInterval = 1h});
    monitor.start();
    hasAsked.acquire();
    monitor.stop();
    monitor.start();
    EXPECT_TRUE(monitor.status().isRunning);
    EXPECT_FALSE(hasAsked.try_acquire()) << "one call at a time";
    end.set_value();
    hasAsked.acquire();
    EXPECT_FALSE(isHungUp);
}

TEST(ClipboardMonitorTests, refusesAnAbsurdConfiguration)
{
    ChangeCounts source;
    for (const ClipboardMonitorConfiguration& accepted : {ClipboardMonitorConfiguration{50ms, 1}, {1h, 64}})
        EXPECT_NO_THROW(ClipboardMonitor(source, accepted));
    for (const ClipboardMonitorConfiguration& refused : {ClipboardMonitorConfiguration{49ms, 1}, {1h, 0}, {1h, 65}})
        EXPECT_THROW(ClipboardMonitor(source, refused), std::invalid_argument);
}

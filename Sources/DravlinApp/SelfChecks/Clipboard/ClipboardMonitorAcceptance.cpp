#include "SelfChecks/Modes.h"

#include "Clipboard/ClipboardMonitor.h"
#include "SelfChecks/Clipboard/ClipboardFixtures.h"

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

namespace {

enum class ClipboardMonitorAcceptanceError {
    notPolling,
    changeInvented,
    changeMissed,
    bufferNotBounded,
    newestChangesLost,
    notStopped
};
using enum ClipboardMonitorAcceptanceError;

QString run()
{
    const auto pasteboard = newPrivatePasteboard();
    SystemPasteboardChangeCountSource changeCounts(pasteboard);
    ClipboardMonitor monitor(changeCounts, {ClipboardMonitorConfiguration::minimumPollInterval, 2});
    const auto copy = [&] { pasteboard->write(FixtureCopy::text(u"Dravlin"_s).representations); };
    const auto catchesUp = [&] {
        return waitUntil([&] { return monitor.status().lastObservedChangeCount == pasteboard->changeCount(); }, 2s);
    };

    // Neither what was copied before the start nor a look at the same contents is a change.
    copy();
    monitor.start();
    require(catchesUp() && monitor.status().isRunning, notPolling);
    monitor.pollOnce();
    require(monitor.status().emittedSnapshotCount == 0, changeInvented);

    constexpr int changeCount = 4;
    for (int change = 1; change <= changeCount; ++change) {
        copy();
        require(catchesUp() && monitor.status().emittedSnapshotCount == quint64(change), changeMissed, {change});
    }
    monitor.finish();
    const ClipboardMonitorStatus status = monitor.status();
    require(!status.isRunning, notStopped);

    // Nobody has read them meanwhile, so the oldest gave way.
    require(status.droppedSnapshotCount == changeCount - 2, bufferNotBounded);
    for (const qint64 expected : {pasteboard->changeCount() - 1, pasteboard->changeCount()}) {
        const auto snapshot = monitor.snapshots()->next({});
        require(snapshot && snapshot->changeCount == expected, newestChangesLost);
    }

    return u"%1 changes noticed, %2 dropped; silent start + bounded buffer + stop PASS."_s
        .arg(status.emittedSnapshotCount)
        .arg(status.droppedSnapshotCount);
}

}

const SelfCheckMode clipboardMonitorAcceptance{"Clipboard monitor smoke"_L1, run};

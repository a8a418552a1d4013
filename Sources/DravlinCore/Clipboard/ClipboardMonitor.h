#pragma once

#include "Background/BoundedStream.h"
#include "Clipboard/PasteboardChangeSnapshot.h"
#include "Clipboard/PasteboardSources.h"
#include "Clipboard/RestartableThread.h"

#include <functional>

struct ClipboardMonitorConfiguration {
    static constexpr std::chrono::milliseconds defaultPollInterval{250};
    static constexpr std::chrono::milliseconds minimumPollInterval{50};

    std::chrono::milliseconds pollInterval = defaultPollInterval;
    qint64 bufferCapacity = 8; // undelivered snapshots, 1 to 64
    bool emitInitialSnapshot = false; // what is on the clipboard already counts as a change
};

struct ClipboardMonitorTiming {
    std::function<Date()> now;
    std::function<void(std::chrono::milliseconds, std::stop_token)> sleep; // returns early when stopped

    static ClipboardMonitorTiming continuous();
};

struct ClipboardMonitorStatus {
    bool isRunning = false;
    std::optional<qint64> lastObservedChangeCount;
    quint64 emittedSnapshotCount = 0;
    quint64 droppedSnapshotCount = 0;
    quint64 sourceReadFailureCount = 0;

    bool operator==(const ClipboardMonitorStatus&) const = default;
};

// Notices that the clipboard changed, by asking for its change count again and again. It looks at no contents.
class ClipboardMonitor {
public:
    using Snapshots = BoundedStream<PasteboardChangeSnapshot>;

    // Throws std::invalid_argument for a configuration out of its range. The source must outlive the monitor.
    ClipboardMonitor(PasteboardChangeCountSource& source, const ClipboardMonitorConfiguration& configuration,
        ClipboardMonitorTiming timing = ClipboardMonitorTiming::continuous());
    ~ClipboardMonitor(); // waits for a call of the source that is under way

    // Always the same stream, for one reader. It ends with the monitor.
    std::shared_ptr<Snapshots> snapshots() const { return m_snapshots; }

    void start();
    void stop(); // returns at once; what changes meanwhile is noticed after the next start
    void finish(); // stops and ends the stream for good
    void pollOnce();
    ClipboardMonitorStatus status() const;

private:
    void observe(const PasteboardChangeSnapshot& snapshot);

    PasteboardChangeCountSource& m_source;
    const ClipboardMonitorConfiguration m_configuration;
    const ClipboardMonitorTiming m_timing;
    const std::shared_ptr<Snapshots> m_snapshots;

    mutable std::mutex m_mutex; // guards all below
    ClipboardMonitorStatus m_status;
    quint64 m_observationCount = 0;
    RestartableThread m_thread;
};

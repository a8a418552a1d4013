#include "Clipboard/ClipboardMonitor.h"

#include "Background/Pause.h"

#include <stdexcept>

namespace {

const ClipboardMonitorConfiguration& validated(const ClipboardMonitorConfiguration& configuration)
{
    if (configuration.pollInterval < ClipboardMonitorConfiguration::minimumPollInterval
        || configuration.bufferCapacity < 1 || configuration.bufferCapacity > 64)
        throw std::invalid_argument("The configuration of the clipboard monitor is out of its range");
    return configuration;
}

}

ClipboardMonitorTiming ClipboardMonitorTiming::continuous()
{
    return {
        &currentDate,
        [](std::chrono::milliseconds duration, std::stop_token stop) { pause(duration, stop); },
    };
}

ClipboardMonitor::ClipboardMonitor(PasteboardChangeCountSource& source,
    const ClipboardMonitorConfiguration& configuration, ClipboardMonitorTiming timing)
    : m_source(source), m_configuration(validated(configuration)), m_timing(std::move(timing)),
      m_snapshots(std::make_shared<Snapshots>(std::size_t(configuration.bufferCapacity)))
{
}

ClipboardMonitor::~ClipboardMonitor() { finish(); }

void ClipboardMonitor::start()
{
    const std::lock_guard lock(m_mutex);
    m_thread.start([this](std::stop_token stop) {
        while (!stop.stop_requested()) {
            pollOnce();
            m_timing.sleep(m_configuration.pollInterval, stop);
        }
    });
}

void ClipboardMonitor::stop()
{
    const std::lock_guard lock(m_mutex);
    m_thread.stop();
}

void ClipboardMonitor::finish()
{
    stop();
    m_snapshots->end();
}

void ClipboardMonitor::pollOnce()
{
    std::unique_lock lock(m_mutex);
    const quint64 observationCount = m_observationCount;
    lock.unlock();
    std::optional<PasteboardChangeSnapshot> snapshot;
    try {
        const qint64 changeCount = m_source.currentChangeCount();
        snapshot = {changeCount, m_timing.now()};
    } catch (...) { // counted below
    }
    lock.lock();
    if (!snapshot)
        ++m_status.sourceReadFailureCount;
    // Somebody else polled meanwhile, and this answer may be the older one: it would pass for one more change.
    else if (observationCount == m_observationCount)
        observe(*snapshot);
}

void ClipboardMonitor::observe(const PasteboardChangeSnapshot& snapshot)
{
    ++m_observationCount;
    const auto last = std::exchange(m_status.lastObservedChangeCount, snapshot.changeCount);
    const bool isChange = last ? *last != snapshot.changeCount : m_configuration.emitInitialSnapshot;
    if (!isChange)
        return;
    const auto sent = m_snapshots->send(snapshot);
    m_status.emittedSnapshotCount += sent != Snapshots::Sent::streamEnded;
    m_status.droppedSnapshotCount += sent == Snapshots::Sent::droppedOldest;
}

ClipboardMonitorStatus ClipboardMonitor::status() const
{
    const std::lock_guard lock(m_mutex);
    ClipboardMonitorStatus status = m_status;
    status.isRunning = m_thread.isStarted();
    return status;
}

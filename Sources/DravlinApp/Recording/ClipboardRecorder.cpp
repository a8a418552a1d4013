#include "Recording/ClipboardRecorder.h"

#include "Database/DatabaseError.h"
#include "Integrations/LifecycleLog.h"
#include "Recording/LastCopy.h"

namespace {

constexpr ClipboardCapturePipelineConfiguration roomBehindSlowSave{.outputBufferCapacity = 8};
constexpr std::chrono::seconds patienceAtTheEnd{2};

// Looks as soon as somebody copies, but no oftener than at the interval: else Dravlin would wake up four times a second
// on an idle desktop, too.
ClipboardMonitorTiming lookingAfterChanges(SystemPasteboardChangeCountSource& changeCounts)
{
    ClipboardMonitorTiming timing = ClipboardMonitorTiming::continuous();
    timing.sleep = [&changeCounts, pause = timing.sleep](std::chrono::milliseconds interval, std::stop_token stop) {
        pause(interval, stop);
        changeCounts.awaitChange(stop);
    };
    return timing;
}

}

// All that the saving thread uses, since a slow save outlasts the recorder.
class ClipboardRecorder::Saving {
public:
    Saving(std::shared_ptr<ClipboardStorage> storage, std::function<void(const ClipboardPersistResult&)> recorded)
        : m_storage(std::move(storage)), m_recorded(std::move(recorded))
    {
    }

    void saveAll(ClipboardCapturePipeline::Captures& captures, std::stop_token stop)
    {
        while (const auto event = captures.next(stop)) {
            while (!save(*event) && !stop.stop_requested()) { }
        }
        const std::lock_guard lock(m_mutex);
        m_isDone = true;
        m_done.notify_one();
    }

    // Whether all is saved in time. Nobody is told of a later save.
    bool finish()
    {
        std::unique_lock lock(m_mutex);
        const bool isDone = m_done.wait_for(lock, patienceAtTheEnd, [this] { return m_isDone; });
        m_recorded = [](const auto&) {};
        return isDone;
    }

private:
    // False while another program keeps the database from us: then the copy has to wait.
    bool save(ClipboardCaptureEvent event)
    {
        try {
            // Whatever a clock that was wrong has dated ahead would hide all that is copied after its correction.
            event.observedAt = std::max(event.observedAt, m_storage->lastCapturedAt() + std::chrono::microseconds(1));
            const ClipboardPersistResult result = m_storage->persist(event);
            LastCopy::remember(event, result);
            const std::lock_guard lock(m_mutex);
            m_recorded(result);
        } catch (const std::exception& error) {
            qCCritical(lifecycle, "Clipboard persistence failed: %s", error.what());
            const auto* const refusal = dynamic_cast<const Error<DatabaseError>*>(&error);
            return !refusal || refusal->kind != DatabaseError::busy;
        }
        return true;
    }

    const std::shared_ptr<ClipboardStorage> m_storage;

    std::mutex m_mutex; // guards all below
    std::function<void(const ClipboardPersistResult&)> m_recorded;
    std::condition_variable m_done;
    bool m_isDone = false;
};

ClipboardRecorder::ClipboardRecorder(std::shared_ptr<ClipboardStorage> storage,
    const std::shared_ptr<Pasteboard>& pasteboard, const ClipboardRecorderConfiguration& configuration)
    : m_pasteboard(std::make_shared<PatientPasteboard>(pasteboard)), m_changeCounts(m_pasteboard),
      m_payloads(m_pasteboard), m_policy(m_pasteboard, configuration.exclusions, configuration.sourceApplication),
      m_newCopies(m_pasteboard, m_policy, m_payloads),
      m_monitor(m_changeCounts, configuration.monitor, lookingAfterChanges(m_changeCounts)),
      m_pipeline(m_newCopies, &m_newCopies, {}, roomBehindSlowSave),
      m_saving(std::make_shared<Saving>(std::move(storage), configuration.recorded)),
      m_persistence([saving = m_saving, captures = m_pipeline.captures()](
                        std::stop_token stop) { saving->saveAll(*captures, stop); })
{
    m_pipeline.start(m_monitor.snapshots());
    m_monitor.pollOnce(); // or a copy that is made before the thread's first look would count as an earlier one
    m_monitor.start();
}

ClipboardRecorder::~ClipboardRecorder()
{
    m_monitor.finish();
    m_pipeline.finish();
    m_pasteboard->endWaiting();
    if (m_saving->finish())
        return;
    // The history stays whole wherever the end of the process cuts a save off.
    qCWarning(lifecycle, "A copy is still being saved, and may be lost");
    m_persistence.request_stop();
    m_persistence.detach();
}

#include "Integrations/ClipboardRecorder.h"

#include "Integrations/LifecycleLog.h"

namespace {

constexpr ClipboardCapturePipelineConfiguration roomBehindSlowSave{.outputBufferCapacity = 8};
constexpr std::chrono::seconds patienceAtTheEnd{2};

void persist(ClipboardCapturePipeline::Captures& captures, ClipboardStorage& storage, std::stop_token stop)
{
    while (const auto event = captures.next(stop)) {
        try {
            storage.persist(*event);
        } catch (const std::exception& error) {
            qCCritical(lifecycle, "Clipboard persistence failed: %s", error.what());
        }
    }
}

}

ClipboardRecorder::ClipboardRecorder(std::shared_ptr<ClipboardStorage> storage,
    const std::shared_ptr<Pasteboard>& pasteboard, const ClipboardRecorderConfiguration& configuration)
    : m_changeCounts(pasteboard), m_payloads(pasteboard),
      m_policy(pasteboard, std::make_shared<UserDefaultsClipboardExclusionStore>(configuration.exclusionSuite),
          configuration.sourceApplication),
      m_monitor(m_changeCounts, configuration.monitor), m_pipeline(m_payloads, &m_policy, {}, roomBehindSlowSave)
{
    std::promise<void> allSaved;
    m_allSaved = allSaved.get_future();
    // It may outlast the recorder, so it holds all that it uses.
    m_persistence = std::jthread([captures = m_pipeline.captures(), storage = std::move(storage),
                                     allSaved = std::move(allSaved)](std::stop_token stop) mutable {
        persist(*captures, *storage, stop);
        allSaved.set_value();
    });
    m_pipeline.start(m_monitor.snapshots());
    m_monitor.start();
}

ClipboardRecorder::~ClipboardRecorder()
{
    m_monitor.finish();
    m_pipeline.finish();
    if (m_allSaved.wait_for(patienceAtTheEnd) == std::future_status::ready)
        return;
    // The history stays whole wherever the end of the process cuts a save off.
    qCWarning(lifecycle, "A copy is still being saved, and may be lost");
    m_persistence.request_stop();
    m_persistence.detach();
}

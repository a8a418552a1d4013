#include "Integrations/ClipboardRecorder.h"

#include "Integrations/LifecycleLog.h"

ClipboardRecorder::ClipboardRecorder(std::shared_ptr<ClipboardStorage> storage,
    const std::shared_ptr<Pasteboard>& pasteboard, const ClipboardRecorderConfiguration& configuration)
    : m_storage(std::move(storage)), m_recorded(configuration.recorded), m_changeCounts(pasteboard),
      m_payloads(pasteboard),
      m_policy(pasteboard, std::make_shared<UserDefaultsClipboardExclusionStore>(configuration.exclusionSuite),
          configuration.sourceApplication),
      m_monitor(m_changeCounts, configuration.monitor), m_pipeline(m_payloads, &m_policy, {}, {}),
      m_persistence([this](std::stop_token stop) { persist(stop); })
{
    m_pipeline.start(m_monitor.snapshots());
    m_monitor.start();
}

ClipboardRecorder::~ClipboardRecorder()
{
    m_persistence.request_stop();
    m_monitor.finish();
    m_pipeline.finish();
}

void ClipboardRecorder::persist(std::stop_token stop)
{
    while (const auto event = m_pipeline.captures()->next(stop)) {
        try {
            m_storage->persist(*event);
            m_recorded();
        } catch (const std::exception& error) {
            qCCritical(lifecycle, "Clipboard persistence failed: %s", error.what());
        }
    }
}

#pragma once

#include "Clipboard/ClipboardCapturePipeline.h"
#include "Clipboard/ClipboardMonitor.h"
#include "Clipboard/ClipboardStorage.h"
#include "Recording/NewCopies.h"
#include "Recording/PatientPasteboard.h"
#include "Recording/SystemClipboardCapturePolicySource.h"
#include "Recording/SystemPasteboardSources.h"

// As it stands it is the user's; self-checks bring their own.
struct ClipboardRecorderConfiguration {
    ClipboardMonitorConfiguration monitor = {};
    std::shared_ptr<const UserDefaultsClipboardExclusionStore> exclusions =
        UserDefaultsClipboardExclusionStore::shared();
    std::optional<ClipboardSourceApplication> sourceApplication = {}; // else the one that copied
    // After each save, on the recorder's thread, and never after its end.
    std::function<void(const ClipboardPersistResult&)> recorded = [](const auto&) {};
};

// Keeps what the user copies in the history, from its start to its end. What was copied before stays out.
class ClipboardRecorder {
public:
    ClipboardRecorder(std::shared_ptr<ClipboardStorage> storage, const std::shared_ptr<Pasteboard>& pasteboard,
        const ClipboardRecorderConfiguration& configuration = {});
    ~ClipboardRecorder(); // waits up to two seconds for what is not saved yet

    ClipboardCapturePipelineStatus status() const { return m_pipeline.status(); }

private:
    class Saving;

    const std::shared_ptr<PatientPasteboard> m_pasteboard;
    SystemPasteboardChangeCountSource m_changeCounts;
    SystemPasteboardPayloadSource m_payloads;
    SystemClipboardCapturePolicySource m_policy;
    NewCopies m_newCopies;
    ClipboardMonitor m_monitor;
    ClipboardCapturePipeline m_pipeline;
    const std::shared_ptr<Saving> m_saving;
    std::jthread m_persistence;
};

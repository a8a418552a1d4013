#pragma once

#include "Background/BoundedStream.h"
#include "Clipboard/ClipboardCaptureEvent.h"
#include "Clipboard/PasteboardChangeSnapshot.h"
#include "Clipboard/PasteboardSources.h"
#include "Clipboard/RestartableThread.h"

struct ClipboardCapturePipelineConfiguration {
    qint64 outputBufferCapacity = 1; // undelivered events, 1 to 8
};

// What became of all snapshots so far.
struct ClipboardCapturePipelineStatus {
    bool isRunning = false;
    quint64 requestedSnapshotCount = 0;
    quint64 emittedCaptureCount = 0;
    quint64 emptyCaptureCount = 0;
    quint64 staleReadCount = 0;
    quint64 sourceReadFailureCount = 0;
    quint64 policyIgnoredCount = 0;
    quint64 policyReadFailureCount = 0;
    quint64 skippedRepresentationCount = 0;
    quint64 skippedItemCount = 0;
    quint64 acceptedByteCount = 0;
    quint64 droppedCaptureCount = 0;

    bool operator==(const ClipboardCapturePipelineStatus&) const = default;
};

// Turns changes of the clipboard into captured contents. Nothing is read before the policy allowed it. A source that
// fails costs the one change and is counted.
class ClipboardCapturePipeline {
public:
    using Snapshots = BoundedStream<PasteboardChangeSnapshot>;
    using Captures = BoundedStream<ClipboardCaptureEvent>;

    // Without a policy source everything is allowed. The sources must outlive the pipeline. Throws
    // std::invalid_argument for limits or a configuration out of their range.
    ClipboardCapturePipeline(PasteboardPayloadSource& source, ClipboardCapturePolicySource* policySource,
        const ClipboardCaptureLimits& limits, const ClipboardCapturePipelineConfiguration& configuration);
    ~ClipboardCapturePipeline(); // waits for a call of a source that is under way

    // Always the same stream, for one reader. It ends with the pipeline.
    std::shared_ptr<Captures> captures() const { return m_captures; }

    // Captures one snapshot after the other. Does nothing while it is started already.
    void start(std::shared_ptr<Snapshots> snapshots);
    void stop(); // returns at once; ends the snapshots, so that the next start needs new ones
    void finish(); // stops and ends the captures for good
    // Waits for a program that isn't ready, until the clipboard moves on or the stop.
    std::optional<ClipboardCaptureEvent> capture(
        const PasteboardChangeSnapshot& snapshot, const std::stop_token& stop = {});
    ClipboardCapturePipelineStatus status() const;

private:
    using Counter = quint64 ClipboardCapturePipelineStatus::*;

    void count(Counter counter, qint64 amount = 1);
    template <typename Question>
    auto answer(Question question, Counter failures, const std::stop_token& stop)
        -> std::optional<decltype(question())>;
    void emit(const ClipboardCaptureEvent& event);

    PasteboardPayloadSource& m_source;
    ClipboardCapturePolicySource* const m_policySource;
    const ClipboardCaptureLimits m_limits;
    const std::shared_ptr<Captures> m_captures;

    mutable std::mutex m_mutex; // guards all below
    ClipboardCapturePipelineStatus m_status;
    RestartableThread m_thread;
};

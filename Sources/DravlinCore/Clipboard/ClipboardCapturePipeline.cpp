#include "Clipboard/ClipboardCapturePipeline.h"

#include "Background/Pause.h"
#include "Clipboard/ClipboardPayloadClassifier.h"

#include <stdexcept>

using Status = ClipboardCapturePipelineStatus;

namespace {

std::size_t validated(const ClipboardCapturePipelineConfiguration& configuration)
{
    if (configuration.outputBufferCapacity < 1 || configuration.outputBufferCapacity > 8)
        throw std::invalid_argument("The configuration of the capture pipeline is out of its range");
    return std::size_t(configuration.outputBufferCapacity);
}

}

ClipboardCapturePipeline::ClipboardCapturePipeline(PasteboardPayloadSource& source,
    ClipboardCapturePolicySource* policySource, const ClipboardCaptureLimits& limits,
    const ClipboardCapturePipelineConfiguration& configuration)
    : m_source(source), m_policySource(policySource), m_limits(limits),
      m_captures(std::make_shared<Captures>(validated(configuration)))
{
    m_limits.validate();
}

ClipboardCapturePipeline::~ClipboardCapturePipeline() { finish(); }

void ClipboardCapturePipeline::start(std::shared_ptr<Snapshots> snapshots)
{
    const std::lock_guard lock(m_mutex);
    m_thread.start([this, snapshots = std::move(snapshots)](std::stop_token stop) {
        while (const auto snapshot = snapshots->next(stop))
            capture(*snapshot, stop);
    });
}

void ClipboardCapturePipeline::stop()
{
    const std::lock_guard lock(m_mutex);
    m_thread.stop();
}

void ClipboardCapturePipeline::finish()
{
    stop();
    m_captures->end();
}

std::optional<ClipboardCaptureEvent> ClipboardCapturePipeline::capture(
    const PasteboardChangeSnapshot& snapshot, const std::stop_token& stop)
{
    count(&Status::requestedSnapshotCount);
    std::optional<ClipboardSourceApplication> sourceApplication;
    if (m_policySource) {
        const auto decision = answer(
            [&] { return m_policySource->decision(snapshot.changeCount); }, &Status::policyReadFailureCount, stop);
        if (!decision)
            return std::nullopt;
        const auto* allowed = std::get_if<ClipboardCaptureAllowed>(&*decision);
        if (!allowed) {
            const bool isIgnored = std::holds_alternative<ClipboardCaptureIgnored>(*decision);
            count(isIgnored ? &Status::policyIgnoredCount : &Status::staleReadCount);
            return std::nullopt;
        }
        sourceApplication = allowed->sourceApplication;
    }

    const auto outcome = answer(
        [&] { return m_source.readPayload(snapshot.changeCount, m_limits); }, &Status::sourceReadFailureCount, stop);
    if (!outcome)
        return std::nullopt;
    const auto* read = std::get_if<PasteboardPayloadRead>(&*outcome);
    if (!read) {
        count(&Status::staleReadCount);
        return std::nullopt;
    }
    count(&Status::skippedRepresentationCount, read->skippedRepresentationCount);
    count(&Status::skippedItemCount, read->skippedItemCount);
    count(&Status::acceptedByteCount, read->acceptedByteCount);

    const auto event = ClipboardPayloadClassifier::classify(*read, snapshot.observedAt, sourceApplication);
    if (event)
        emit(*event);
    else
        count(&Status::emptyCaptureCount);
    return event;
}

ClipboardCapturePipelineStatus ClipboardCapturePipeline::status() const
{
    const std::lock_guard lock(m_mutex);
    Status status = m_status;
    status.isRunning = m_thread.isStarted();
    return status;
}

void ClipboardCapturePipeline::count(Counter counter, qint64 amount)
{
    const std::lock_guard lock(m_mutex);
    m_status.*counter += quint64(std::max<qint64>(amount, 0));
}

// What a source says, or nothing when it fails.
template <typename Question>
auto ClipboardCapturePipeline::answer(Question question, Counter failures, const std::stop_token& stop)
    -> std::optional<decltype(question())>
{
    constexpr std::chrono::milliseconds beforeAskingAgain{250};
    try {
        auto answer = question();
        while (std::holds_alternative<PasteboardNotReady>(answer)) {
            if (!pause(beforeAskingAgain, stop))
                return std::nullopt;
            answer = question();
        }
        return answer;
    } catch (...) {
        count(failures);
        return std::nullopt;
    }
}

void ClipboardCapturePipeline::emit(const ClipboardCaptureEvent& event)
{
    const std::lock_guard lock(m_mutex);
    const auto sent = m_captures->send(event);
    m_status.emittedCaptureCount += sent != Captures::Sent::streamEnded;
    m_status.droppedCaptureCount += sent == Captures::Sent::droppedOldest;
}

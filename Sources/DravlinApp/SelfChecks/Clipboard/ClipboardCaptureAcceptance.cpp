#include "SelfChecks/Modes.h"

#include "SelfChecks/Clipboard/ClipboardFixtures.h"

using namespace Qt::StringLiterals;

namespace {

enum class ClipboardCaptureAcceptanceError {
    contentMismatch,
    staleChangeCaptured,
    oversizedTextCaptured,
    captureMissed,
    captureLatency
};
using enum ClipboardCaptureAcceptanceError;

QString run()
{
    const auto pasteboard = newPrivatePasteboard();
    SystemPasteboardPayloadSource payloads(pasteboard);
    const ClipboardCaptureLimits limits;
    ClipboardCapturePipeline pipeline(payloads, nullptr, limits, {});

    constexpr auto kinds = allCases<StoredClipboardContentKind>();
    for (const StoredClipboardContentKind kind : kinds) {
        const auto copy = FixtureCopy::ofKind(kind);
        pasteboard->write(copy.representations);
        const auto captured = captureNow(pipeline, *pasteboard);
        require(captured && captured->contents == QList{copy.content}, contentMismatch, {rawValue(kind)});
    }

    const PasteboardChangeSnapshot overtaken{pasteboard->changeCount() - 1, currentDate()};
    require(!pipeline.capture(overtaken) && pipeline.status().staleReadCount == 1, staleChangeCaptured);

    pasteboard->write(FixtureCopy::text(QString(limits.maxTextBytes + 1, u'x')).representations);
    require(
        !captureNow(pipeline, *pasteboard) && pipeline.status().skippedRepresentationCount == 1, oversizedTextCaptured);

    pasteboard->write(FixtureCopy::longText(0).representations);
    const auto samples = samplesOf(120, [&] { require(captureNow(pipeline, *pasteboard).has_value(), captureMissed); });
    return u"%1 kinds of content + stale change + size limit PASS; 4 KiB capture p95 %2 ms."_s.arg(kinds.size())
        .arg(p95WithinClipboardBudget(samples, captureLatency));
}

}

const SelfCheckMode clipboardCaptureAcceptance{"Clipboard capture smoke"_L1, run};

#pragma once

#include "Clipboard/ClipboardCapturePipeline.h"
#include "Clipboard/ClipboardStorage.h"
#include "Recording/SystemPasteboardSources.h"
#include "SelfChecks/Fixtures.h"
#include "SelfChecks/Timing.h"

// What the self-checks of the clipboard have in place of the user's clipboard and history.

std::shared_ptr<Pasteboard> newPrivatePasteboard();
std::optional<ClipboardCaptureEvent> captureNow(ClipboardCapturePipeline& pipeline, Pasteboard& pasteboard);

PrivateSuite newPolicySuite();
ClipboardSourceApplication fixtureApplication();

// Something that a user copies: as it lies on the clipboard, and as it is to be captured.
struct FixtureCopy {
    QList<PasteboardRepresentation> representations;
    ClipboardCapturedContent content;

    static FixtureCopy text(const QString& text);
    static FixtureCopy longText(int number); // 4 KiB of words, different for each number
    static FixtureCopy formattedText(const QString& text);
    static FixtureCopy link(const QString& address);
    static FixtureCopy image(int number, int side = 8); // noise, different for each number: side² × 4 bytes and a few
    static FixtureCopy printed(const QString& line); // an image of it; needs an application with windows

    static FixtureCopy ofKind(StoredClipboardContentKind kind);
};

// An empty history in a temporary folder.
struct FixtureHistory {
    explicit FixtureHistory(const QString& area);

    ClipboardPersistResult persist(
        const QList<ClipboardCapturedContent>& contents, Date observedAt = currentDate()) const;
    // The identifier of the new item; empty when it made none.
    QString insert(const FixtureCopy& copy, Date observedAt = currentDate()) const;

    QStringList attachmentFiles() const; // relative paths

    const FixtureFolder folder;
    const std::shared_ptr<ClipboardStorage> storage;
};

bool areAttachmentsIntact(const ClipboardStorage& storage);

// No step between a copy and the history, or back, may take longer than 50 ms at the 95th percentile. Gives that
// percentile as pass lines print it.
template <typename Enumeration>
QString p95WithinClipboardBudget(const QList<double>& samples, Enumeration otherwise)
{
    return threeDecimals(withinBudget(percentile95(samples, P95Rule::nearestRank), 50, otherwise));
}

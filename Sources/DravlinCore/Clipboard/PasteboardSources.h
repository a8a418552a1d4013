#pragma once

#include "Clipboard/PasteboardPayload.h"

// The clipboard of a desktop as the capture needs it. All calls block, may come from any thread, and may throw.

class PasteboardChangeCountSource {
public:
    virtual ~PasteboardChangeCountSource() = default;

    // Any other number than the last one means that the contents changed.
    virtual qint64 currentChangeCount() = 0;
};

class PasteboardPayloadSource {
public:
    virtual ~PasteboardPayloadSource() = default;

    // Reads within the limits and counts what it leaves out. Answers that the clipboard moved on unless it showed the
    // expected count both before and after the read.
    virtual PasteboardPayloadReadOutcome readPayload(
        qint64 expectedChangeCount, const ClipboardCaptureLimits& limits) = 0;
};

class ClipboardCapturePolicySource {
public:
    virtual ~ClipboardCapturePolicySource() = default;

    // Looks at the names of the types alone, never at contents.
    virtual ClipboardCapturePolicyDecision decision(qint64 expectedChangeCount) = 0;
};

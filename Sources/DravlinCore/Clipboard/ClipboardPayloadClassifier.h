#pragma once

#include "Clipboard/ClipboardCaptureEvent.h"
#include "Clipboard/PasteboardPayload.h"

// Finds out what was copied: a colour, a file, a link, an image, a text. What can't be decoded is left out, and so is
// text that merely repeats the link or spells the colour.
namespace ClipboardPayloadClassifier {

// Nothing when no item yields a content.
std::optional<ClipboardCaptureEvent> classify(const PasteboardPayloadRead& read, Date observedAt,
    const std::optional<ClipboardSourceApplication>& sourceApplication);

}

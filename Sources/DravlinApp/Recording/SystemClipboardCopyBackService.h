#pragma once

#include "Clipboard/ClipboardCopyBackPayload.h"
#include "Pasteboard/Pasteboard.h"

enum class CopyBackError {
    invalidColor, // carries the text
    emptyPayload,
    pasteboardWriteFailed
};

// Puts an item of the history back on a clipboard. Whatever fails, the clipboard then still holds what it held.
class SystemClipboardCopyBackService {
public:
    explicit SystemClipboardCopyBackService(std::shared_ptr<Pasteboard> pasteboard)
        : m_pasteboard(std::move(pasteboard))
    {
    }

    // Gives the clipboard's new change count; throws CopyBackError.
    qint64 write(const ClipboardCopyBackPayload& payload) const;
    // Whether the clipboard still offers all of that since this change, from a program that answers, and may go on so.
    bool isThere(const ClipboardCopyBackPayload& payload, qint64 changeCount) const;

private:
    std::shared_ptr<Pasteboard> m_pasteboard;
};

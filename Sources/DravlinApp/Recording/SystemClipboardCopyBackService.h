#pragma once

#include "Clipboard/ClipboardCopyBackPayload.h"
#include "Desktop/ApplicationWindows.h"
#include "Pasteboard/Pasteboard.h"

enum class CopyBackError {
    invalidColor, // carries the text
    emptyPayload,
    pasteboardWriteFailed
};

// Puts an item of the history back on a clipboard. Whatever fails, the clipboard then still holds what it held.
class SystemClipboardCopyBackService {
public:
    // The receiver is the window that is to get it at once, where there is one.
    explicit SystemClipboardCopyBackService(
        std::shared_ptr<Pasteboard> pasteboard, const ApplicationWindow& receiver = {})
        : m_pasteboard(std::move(pasteboard)), m_receiver(receiver)
    {
    }

    // Gives the clipboard's new change count; throws CopyBackError.
    qint64 write(const ClipboardCopyBackPayload& payload) const;
    // Whether the clipboard still offers all of that since this change, from a program that answers, and may go on so.
    bool isThere(const ClipboardCopyBackPayload& payload, qint64 changeCount) const;

private:
    bool needsKey(const ClipboardCopyBackPayload& payload) const;

    std::shared_ptr<Pasteboard> m_pasteboard;
    ApplicationWindow m_receiver;
};

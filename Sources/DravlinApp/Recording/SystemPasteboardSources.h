#pragma once

#include "Clipboard/PasteboardSources.h"
#include "Pasteboard/Pasteboard.h"

#include <atomic>

// What the capture asks of a clipboard.

class SystemPasteboardChangeCountSource final : public PasteboardChangeCountSource {
public:
    explicit SystemPasteboardChangeCountSource(std::shared_ptr<Pasteboard> pasteboard)
        : m_pasteboard(std::move(pasteboard))
    {
    }

    qint64 currentChangeCount() override { return m_latest = m_pasteboard->changeCount(); }
    // Until there is another one than the latest. Returns at once where the desktop doesn't tell.
    void awaitChange(std::stop_token stop) { m_pasteboard->awaitChange(m_latest, stop); }

private:
    const std::shared_ptr<Pasteboard> m_pasteboard;
    std::atomic<qint64> m_latest = 0;
};

class SystemPasteboardPayloadSource final : public PasteboardPayloadSource {
public:
    explicit SystemPasteboardPayloadSource(std::shared_ptr<Pasteboard> pasteboard) : m_pasteboard(std::move(pasteboard))
    {
    }

    PasteboardPayloadReadOutcome readPayload(qint64 expectedChangeCount, const ClipboardCaptureLimits& limits) override;

private:
    const std::shared_ptr<Pasteboard> m_pasteboard;
};

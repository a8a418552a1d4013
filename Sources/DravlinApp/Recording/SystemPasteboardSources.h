#pragma once

#include "Clipboard/PasteboardSources.h"
#include "Desktop/Pasteboard.h"

// What the capture asks of a clipboard.

class SystemPasteboardChangeCountSource final : public PasteboardChangeCountSource {
public:
    explicit SystemPasteboardChangeCountSource(std::shared_ptr<Pasteboard> pasteboard)
        : m_pasteboard(std::move(pasteboard))
    {
    }

    qint64 currentChangeCount() override { return m_pasteboard->changeCount(); }

private:
    const std::shared_ptr<Pasteboard> m_pasteboard;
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

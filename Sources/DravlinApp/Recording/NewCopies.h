#pragma once

#include "Clipboard/PasteboardSources.h"
#include "Pasteboard/Pasteboard.h"

#include <atomic>

// Leaves out what is no new copy. When a program ends, others go on offering what it had copied, and don't say whether
// that is a secret. What is handed on is the former copy, and shares its fate: if that was refused, it stays away; if
// it was read, it brings nothing new, even where the user has deleted it since. Only what nobody has read is read now.
class NewCopies final : public ClipboardCapturePolicySource, public PasteboardPayloadSource {
public:
    NewCopies(
        std::shared_ptr<Pasteboard> pasteboard, ClipboardCapturePolicySource& policy, PasteboardPayloadSource& payloads)
        : m_pasteboard(std::move(pasteboard)), m_policy(policy), m_payloads(payloads)
    {
        m_former = {m_pasteboard->changeCount(), false, m_pasteboard->lengthOfText()};
    }

    // Whether the history left out what that change brought. Nobody else may be able to tell by now: it can be a secret
    // without its mark, or another window may be in front.
    static bool isRefused(qint64 change) { return change == refused; }

    ClipboardCapturePolicyDecision decision(qint64 expectedChangeCount) override;
    PasteboardPayloadReadOutcome readPayload(qint64 expectedChangeCount, const ClipboardCaptureLimits& limits) override;

private:
    static std::atomic<qint64> refused;

    void refuse(qint64 change);
    bool isFormer(const PasteboardPayloadRead&) const;
    bool isOlderSecret(const QByteArray& text) const;
    void remember(const PasteboardPayloadRead&);

    const std::shared_ptr<Pasteboard> m_pasteboard;
    ClipboardCapturePolicySource& m_policy;
    PasteboardPayloadSource& m_payloads;

    PasteboardCopy m_former;
    QSet<QByteArray> m_digests; // of what it held; none where it was refused, as all that was there before us
    QByteArray m_lastText; // its digest, whatever else has come since
    QByteArray m_paths; // of the files in it, each on a line
    static constexpr qint64 anyLength = 0;
    std::optional<qint64> m_lengthOfSecret = anyLength; // if the last text was one, whatever else has come since
    bool m_isHandedOn = false; // what is asked about
};

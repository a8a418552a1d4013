#pragma once

#include "Pasteboard/Pasteboard.h"

#include <atomic>
#include <mutex>

// The clipboard that native programs and those on XWayland share, read and written through the compositor's data
// control. Without that, or when the compositor hangs up, it is what XWayland makes of it.
class WaylandPasteboard final : public Pasteboard {
public:
    qint64 changeCount() override;
    void awaitChange(qint64 from, std::stop_token stop) override;
    bool passedX11By() override;
    bool isHandedOn(const PasteboardCopy& former, qint64 last) override;
    bool mayBringBackOlderText() override;
    std::optional<qint64> lengthOfText() override;
    QSet<QString> typeNames(const PasteboardPatience& = {}) override;
    std::unique_ptr<PasteboardContents> contents(const PasteboardPatience& = {}) override;
    std::optional<QByteArray> textAtOnce(qint64 maximumBytes) override;
    void write(const QList<PasteboardRepresentation>& representations) override;
    void waitUntilReplaced() override;
    std::optional<qint64> readCount() override;

private:
    struct Backend {
        std::shared_ptr<Pasteboard> pasteboard;
        qint64 changesBefore = 0; // on those that have ended
    };
    // Once more with the next one, if the compositor has hung up.
    template <typename Call>
    auto callBackend(Call);
    Backend backendAfter(const std::shared_ptr<Pasteboard>& ended);

    std::mutex m_mutex;
    Backend m_backend;
    std::atomic<qint64> m_changeCount = 0;
};

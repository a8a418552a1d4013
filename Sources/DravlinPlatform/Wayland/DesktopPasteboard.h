#pragma once

#include "Desktop/Pasteboard.h"

#include <atomic>
#include <mutex>

namespace Wayland {

// The clipboard that native programs and those on XWayland share, read and written through the compositor's data
// control. Without that, or when the compositor hangs up, it is what XWayland makes of it.
class DesktopPasteboard final : public Pasteboard {
public:
    qint64 changeCount() override;
    bool passedX11By() override;
    QSet<QString> typeNames() override;
    std::unique_ptr<PasteboardContents> contents() override;
    void write(const QList<PasteboardRepresentation>& representations) override;
    void waitUntilReplaced() override;

private:
    struct Road {
        std::shared_ptr<Pasteboard> pasteboard;
        qint64 changesBefore = 0; // on those that have ended
    };
    template <typename Call>
    auto reach(Call);
    Road roadAfter(const std::shared_ptr<Pasteboard>& ended);

    std::mutex m_mutex;
    Road m_road;
    std::atomic<qint64> m_changeCount = 0;
};

}

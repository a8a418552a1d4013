#pragma once

#include "Desktop/Pasteboard.h"
#include "X11/SelectionOwner.h"

namespace X11 {

// The clipboard that all programs of the desktop share. The X server doesn't count its changes, so we do.
class DesktopPasteboard final : public Pasteboard {
public:
    DesktopPasteboard();

    qint64 changeCount() override;
    QSet<QString> typeNames() override;
    std::unique_ptr<PasteboardContents> contents() override;
    void write(const QList<PasteboardRepresentation>& representations) override;
    void waitUntilReplaced() override { m_owner.waitUntilLost(); }

private:
    std::mutex m_mutex;
    Connection m_connection;
    quint8 m_changeEvent = 0;
    qint64 m_changeCount = 0;
    SelectionOwner m_owner;
};

}

#pragma once

#include "Pasteboard/Pasteboard.h"
#include "Pasteboard/PlasmaStarts.h"
#include "X11/SelectionChanges.h"
#include "X11/SelectionOwner.h"

// The clipboard that all programs of the desktop share.
class X11Pasteboard : public Pasteboard {
public:
    qint64 changeCount() override { return m_changes.count(); }
    void awaitChange(qint64 from, std::stop_token stop) override { m_changes.await(from, stop); }
    bool isHandedOn(const PasteboardCopy& former, qint64 last) override;
    bool mayBringBackOlderText() override { return true; }
    std::optional<qint64> lengthOfText() override;
    QSet<QString> typeNames(const PasteboardPatience&) override;
    std::unique_ptr<PasteboardContents> contents(const PasteboardPatience&) override;
    std::optional<QByteArray> textAtOnce(qint64 maximumBytes) override;
    void write(const QList<PasteboardRepresentation>& representations) override;
    void waitUntilReplaced() override { m_owner.waitUntilLost(); }
    std::optional<qint64> readCount() override { return X11::SelectionOwner::readCount(); }

protected:
    X11::SelectionChanges m_changes;

private:
    PlasmaStarts m_plasmaStarts;
    X11::SelectionOwner m_owner;
};

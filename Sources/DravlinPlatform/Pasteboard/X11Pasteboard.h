#pragma once

#include "Pasteboard/Pasteboard.h"
#include "Pasteboard/PlasmaStarts.h"
#include "Pasteboard/SelectionTransfer.h"
#include "X11/SelectionChanges.h"
#include "X11/SelectionOwner.h"

#include <atomic>
#include <mutex>

// The clipboard that all programs of the desktop share.
class X11Pasteboard final : public Pasteboard {
public:
    X11Pasteboard();

    qint64 changeCount() override { return m_changes.count(); }
    void awaitChange(qint64 from, std::stop_token stop) override { m_changes.await(from, stop); }
    QSet<QString> typeNames(const PasteboardPatience&) override;
    std::unique_ptr<PasteboardContents> contents(const PasteboardPatience&) override;
    std::optional<QByteArray> textAtOnce(qint64 maximumBytes) override;
    void write(const QList<PasteboardRepresentation>& representations) override;
    void waitUntilReplaced() override { m_owner.waitUntilLost(); }
    std::optional<qint64> readCount() override { return X11::SelectionOwner::readCount(); }

private:
    bool isRestored(qint64 change, X11::SelectionTransfer& transfer);
    bool isKept(qint64 change, X11::SelectionTransfer& transfer);
    bool isTextOfRicherCopy(qint64 change, const QByteArray& digest);
    void noteRicherCopy(qint64 change, const QByteArray& digest);

    X11::SelectionChanges m_changes;
    std::atomic<qint64> m_lastPassword = -1; // the change that brought it
    PlasmaStarts m_plasmaStarts;
    std::mutex m_mutex;
    qint64 m_lastRicherCopy = -1; // the change that brought more than a text
    QByteArray m_textOfRicherCopy; // its digest
    X11::SelectionOwner m_owner;
};

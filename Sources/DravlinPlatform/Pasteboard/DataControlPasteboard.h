#pragma once

#include "Pasteboard/Pasteboard.h"
#include "Pasteboard/PlasmaStarts.h"
#include "Wayland/DataControl.h"
#include "X11/SelectionChanges.h"

// The clipboard that native programs and those on XWayland share.
class DataControlPasteboard final : public Pasteboard {
public:
    DataControlPasteboard();

    qint64 changeCount() override { return m_control->selection().changeCount; }
    void awaitChange(qint64 from, std::stop_token stop) override { m_control->awaitChange(from, stop); }
    bool passedX11By() override;
    QSet<QString> typeNames(const PasteboardPatience&) override;
    std::unique_ptr<PasteboardContents> contents(const PasteboardPatience&) override;
    void write(const QList<PasteboardRepresentation>& representations) override;
    void waitUntilReplaced() override { m_control->waitUntilLost(); }

private:
    bool isRestored(const std::stop_token& stop);

    const std::shared_ptr<Wayland::DataControl> m_control = std::make_shared<Wayland::DataControl>();

    PlasmaStarts m_plasmaStarts;
    std::mutex m_mutex; // guards all below
    X11::SelectionChanges m_x11Changes;
    qint64 m_x11Count = 0; // when the last copy was judged
    qint64 m_judged = 0;
    bool m_passedX11By = false;
};

#pragma once

#include "Pasteboard/Pasteboard.h"

#include <mutex>

// A clipboard for whoever wants each copy, however slow its program is: asked once more about the same copy, a program
// gets twice the time, since it may begin anew with each question. The wait ends with the next copy that is noticed.
class PatientPasteboard final : public Pasteboard {
public:
    // How many times as long as usual it waits for contents at first. A picture of 12 megapixels takes its program some
    // 5 seconds, during which it does nothing else: better to wait for it once than to ask twice.
    static constexpr int firstForContents = 4;

    explicit PatientPasteboard(std::shared_ptr<Pasteboard> pasteboard) : m_pasteboard(std::move(pasteboard)) { }

    void endWaiting(); // for good

    qint64 changeCount() override;
    void awaitChange(qint64 from, std::stop_token stop) override { m_pasteboard->awaitChange(from, std::move(stop)); }
    bool passedX11By() override { return m_pasteboard->passedX11By(); }
    bool isHandedOn(const PasteboardCopy& former, qint64 last) override
    {
        return m_pasteboard->isHandedOn(former, last);
    }
    bool mayBringBackOlderText() override { return m_pasteboard->mayBringBackOlderText(); }
    std::optional<qint64> lengthOfText() override { return m_pasteboard->lengthOfText(); }
    QSet<QString> typeNames(const PasteboardPatience&) override { return m_pasteboard->typeNames(next(m_forNames)); }
    std::unique_ptr<PasteboardContents> contents(const PasteboardPatience&) override
    {
        return m_pasteboard->contents(next(m_forContents));
    }
    void write(const QList<PasteboardRepresentation>& representations) override
    {
        m_pasteboard->write(representations);
    }
    void waitUntilReplaced() override { m_pasteboard->waitUntilReplaced(); }

private:
    PasteboardPatience next(int& timesUsual);

    const std::shared_ptr<Pasteboard> m_pasteboard;

    std::mutex m_mutex; // guards all below
    qint64 m_changeCount = 0;
    std::stop_source m_end; // of the wait for what was copied last
    bool m_hasEnded = false;
    int m_forNames = 1;
    int m_forContents = firstForContents;
};

#include "Pasteboard/DataControlPasteboard.h"

#include "Pasteboard/CopiedFormats.h"
#include "Pasteboard/PolledStop.h"
#include "Pasteboard/SelectionTransfer.h"
#include "Processes/Pipe.h"

#include <poll.h>

using namespace Wayland;

namespace {

// It writes each format into a pipe, and says neither how long it is nor whether it got to the end.
class OfferingProgram final : public CopyingProgram {
public:
    OfferingProgram(
        const std::shared_ptr<DataControl>& control, std::chrono::milliseconds patience, const std::stop_token& stop)
        : CopyingProgram(patience), m_control(control), m_selection(control->selection()), m_stop(stop)
    {
    }

    QList<QByteArray> targets() override { return m_selection.formats; }

    std::optional<QByteArray> read(const QByteArray& target, qint64 maximumBytes) override
    {
        if (m_hasFailed)
            return std::nullopt;
        m_hasFailed = true; // what hung once would hang again
        const Chunk all = receive(target, maximumBytes);
        if (!m_control->isPresent(m_selection, deadline()))
            throw Error(DesktopError::noAnswer); // it ended, or another program copied, perhaps in the middle
        m_hasFailed = false;
        if (all.size > maximumBytes)
            throw Error(DesktopError::tooLarge);
        return all.size == 0 ? std::nullopt : std::optional(all.bytes);
    }

private:
    struct Chunk {
        qint64 size = 0;
        QByteArray bytes; // short of the size where that is too large
    };

    // What is too large is still taken to its end, unread, as not every program bears to be left in the middle.
    Chunk receive(const QByteArray& target, qint64 maximumBytes)
    {
        const Pipe pipe = requested(target);
        Chunk all;
        QByteArray piece(64 * 1024, Qt::Uninitialized);
        pollfd watched[] = {{pipe.reading.get(), POLLIN, 0}, {m_stop.descriptor(), POLLIN, 0}};
        while (!deadline().hasExpired() && ::poll(watched, std::size(watched), int(deadline().remainingTime())) > 0) {
            if (watched[1].revents != 0)
                break;
            const auto count = ::read(pipe.reading.get(), piece.data(), std::size_t(piece.size()));
            if (count == 0)
                return all;
            if (count < 0)
                break;
            all.size += count;
            if (all.size <= maximumBytes)
                all.bytes.append(piece.constData(), count);
        }
        throw Error(DesktopError::noAnswer);
    }

    // With only the other program holding the end that it writes into.
    Pipe requested(const QByteArray& target)
    {
        Pipe pipe;
        m_control->receive(m_selection, target, pipe.writing);
        pipe.writing = Descriptor();
        return pipe;
    }

    const std::shared_ptr<DataControl> m_control;
    const DataControl::Selection m_selection;
    const PolledStop m_stop;
    bool m_hasFailed = false;
};

QSet<QString> typeNamesOf(CopyingProgram&& program) { return CopiedFormats::typeNames(program, program.targets()); }

}

bool DataControlPasteboard::passedX11By()
{
    const std::lock_guard lock(m_mutex);
    if (const qint64 count = changeCount(); m_judged != count) {
        const qint64 x11Count = m_x11Changes.count();
        m_passedX11By = x11Count == m_x11Count;
        m_x11Count = x11Count;
        m_judged = count;
    }
    return m_passedX11By;
}

QSet<QString> DataControlPasteboard::typeNames(const PasteboardPatience& patience)
{
    const auto limit = CopyingProgram::patienceForNames * patience.timesUsual;
    QSet<QString> names = typeNamesOf(OfferingProgram(m_control, limit, patience.stop));
    if (!passedX11By()) // not every compositor hands on that it is a password
        names.unite(typeNamesOf(X11::SelectionTransfer("CLIPBOARD", limit, patience.stop)));
    return names;
}

std::unique_ptr<PasteboardContents> DataControlPasteboard::contents(const PasteboardPatience& patience)
{
    return CopiedFormats::contents(std::make_unique<OfferingProgram>(
        m_control, CopyingProgram::patienceForContents * patience.timesUsual, patience.stop));
}

void DataControlPasteboard::write(const QList<PasteboardRepresentation>& representations)
{
    m_control->offer(CopiedFormats::offered(representations));
}

#include "Wayland/DesktopPasteboard.h"

#include "Desktop/CopiedFormats.h"
#include "Processes/Pipe.h"
#include "Wayland/DataControl.h"
#include "X11/DesktopPasteboard.h"
#include "X11/SelectionTransfer.h"

#include <poll.h>

using namespace Wayland;

namespace {

// It writes each format into a pipe, and says neither how long it is nor whether it got to the end.
class OfferingProgram final : public CopyingProgram {
public:
    OfferingProgram(const std::shared_ptr<DataControl>& control, std::chrono::milliseconds patience)
        : m_control(control), m_selection(control->selection()), m_deadline(patience)
    {
    }

    QList<QByteArray> targets() override { return m_selection.formats; }

    std::optional<QByteArray> read(const QByteArray& target, qint64 maximumBytes) override
    {
        if (m_hasFailed)
            return std::nullopt;
        m_hasFailed = true; // what hung once would hang again
        const Chunk all = receive(target, maximumBytes);
        if (!m_control->isPresent(m_selection, m_deadline))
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
        pollfd readable{pipe.reading.get(), POLLIN, 0};
        while (!m_deadline.hasExpired() && ::poll(&readable, 1, int(m_deadline.remainingTime())) > 0) {
            const auto count = ::read(pipe.reading.get(), piece.data(), std::size_t(piece.size()));
            if (count <= 0)
                return all;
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
    const QDeadlineTimer m_deadline;
    bool m_hasFailed = false;
};

class DataControlPasteboard final : public Pasteboard {
public:
    qint64 changeCount() override { return m_control->selection().changeCount; }
    bool passedX11By() override
    {
        const std::lock_guard lock(m_mutex);
        if (const qint64 count = changeCount(); m_judged != count) {
            m_judged = count;
            const qint64 countBefore = std::exchange(m_x11Count, m_x11Changes.count());
            m_passedX11By = m_x11Count == countBefore;
        }
        return m_passedX11By;
    }
    QSet<QString> typeNames() override
    {
        const auto namesOf = [](CopyingProgram&& program) {
            return CopiedFormats::typeNames(program, program.targets());
        };
        QSet<QString> names = namesOf(OfferingProgram(m_control, CopyingProgram::patienceForNames));
        if (!passedX11By()) // not every compositor hands on that it is a password
            names.unite(namesOf(X11::SelectionTransfer("CLIPBOARD", CopyingProgram::patienceForNames)));
        return names;
    }
    std::unique_ptr<PasteboardContents> contents() override
    {
        return CopiedFormats::contents(
            std::make_unique<OfferingProgram>(m_control, CopyingProgram::patienceForContents));
    }
    void write(const QList<PasteboardRepresentation>& representations) override
    {
        m_control->offer(CopiedFormats::offered(representations));
    }
    void waitUntilReplaced() override { m_control->waitUntilLost(); }

private:
    const std::shared_ptr<DataControl> m_control = std::make_shared<DataControl>();

    std::mutex m_mutex;
    X11::SelectionChanges m_x11Changes;
    qint64 m_x11Count = 0; // when the last copy was judged
    qint64 m_judged = 0;
    bool m_passedX11By = false;
};

// GNOME has no data control; it hands over to XWayland whatever is copied.
std::shared_ptr<Pasteboard> open()
{
    try {
        return std::make_shared<DataControlPasteboard>();
    } catch (const Error<DesktopError>&) {
        return std::make_shared<X11::DesktopPasteboard>();
    }
}

}

DesktopPasteboard::Road DesktopPasteboard::roadAfter(const std::shared_ptr<Pasteboard>& ended)
{
    const std::lock_guard lock(m_mutex);
    if (m_road.pasteboard == ended)
        m_road = {open(), m_changeCount};
    return m_road;
}

template <typename Call>
auto DesktopPasteboard::reach(Call call)
{
    const Road road = roadAfter(nullptr);
    try {
        return call(road);
    } catch (const Error<DesktopError>& error) {
        if (error.kind != DesktopError::notReachable)
            throw;
    }
    return call(roadAfter(road.pasteboard));
}

qint64 DesktopPasteboard::changeCount()
{
    return m_changeCount = reach([](const Road& road) { return road.changesBefore + road.pasteboard->changeCount(); });
}

bool DesktopPasteboard::passedX11By()
{
    return reach([](const Road& road) { return road.pasteboard->passedX11By(); });
}

QSet<QString> DesktopPasteboard::typeNames()
{
    return reach([](const Road& road) { return road.pasteboard->typeNames(); });
}

std::unique_ptr<PasteboardContents> DesktopPasteboard::contents()
{
    return reach([](const Road& road) { return road.pasteboard->contents(); });
}

void DesktopPasteboard::write(const QList<PasteboardRepresentation>& representations)
{
    reach([&](const Road& road) { road.pasteboard->write(representations); });
}

void DesktopPasteboard::waitUntilReplaced()
{
    reach([](const Road& road) { road.pasteboard->waitUntilReplaced(); });
}

#include "Wayland/DesktopPasteboard.h"

#include "Wayland/DataControlPasteboard.h"
#include "X11/DesktopPasteboard.h"

using namespace Wayland;

namespace {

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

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

DesktopPasteboard::Backend DesktopPasteboard::backendAfter(const std::shared_ptr<Pasteboard>& ended)
{
    const std::lock_guard lock(m_mutex);
    if (m_backend.pasteboard == ended)
        m_backend = {open(), m_changeCount};
    return m_backend;
}

template <typename Call>
auto DesktopPasteboard::callBackend(Call call)
{
    const Backend backend = backendAfter(nullptr);
    try {
        return call(backend);
    } catch (const Error<DesktopError>& error) {
        if (error.kind != DesktopError::notReachable)
            throw;
    }
    return call(backendAfter(backend.pasteboard));
}

qint64 DesktopPasteboard::changeCount()
{
    return m_changeCount = callBackend(
               [](const Backend& backend) { return backend.changesBefore + backend.pasteboard->changeCount(); });
}

void DesktopPasteboard::awaitChange(qint64 from, std::stop_token stop)
{
    callBackend([&](const Backend& backend) { backend.pasteboard->awaitChange(from - backend.changesBefore, stop); });
}

bool DesktopPasteboard::passedX11By()
{
    return callBackend([](const Backend& backend) { return backend.pasteboard->passedX11By(); });
}

QSet<QString> DesktopPasteboard::typeNames()
{
    return callBackend([](const Backend& backend) { return backend.pasteboard->typeNames(); });
}

std::unique_ptr<PasteboardContents> DesktopPasteboard::contents()
{
    return callBackend([](const Backend& backend) { return backend.pasteboard->contents(); });
}

void DesktopPasteboard::write(const QList<PasteboardRepresentation>& representations)
{
    callBackend([&](const Backend& backend) { backend.pasteboard->write(representations); });
}

void DesktopPasteboard::waitUntilReplaced()
{
    callBackend([](const Backend& backend) { backend.pasteboard->waitUntilReplaced(); });
}

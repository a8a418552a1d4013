#include "Pasteboard/WaylandPasteboard.h"

#include "Pasteboard/DataControlPasteboard.h"
#include "Pasteboard/GnomePasteboard.h"

namespace {

// GNOME has no data control; it hands over to XWayland whatever is copied.
std::shared_ptr<Pasteboard> open()
{
    try {
        return std::make_shared<DataControlPasteboard>();
    } catch (const Error<DesktopError>&) {
        return std::make_shared<GnomePasteboard>();
    }
}

}

WaylandPasteboard::Backend WaylandPasteboard::backendAfter(const std::shared_ptr<Pasteboard>& ended)
{
    const std::lock_guard lock(m_mutex);
    if (m_backend.pasteboard == ended)
        m_backend = {open(), m_changeCount};
    return m_backend;
}

template <typename Call>
auto WaylandPasteboard::callBackend(Call call)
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

qint64 WaylandPasteboard::changeCount()
{
    return m_changeCount = callBackend(
               [](const Backend& backend) { return backend.changesBefore + backend.pasteboard->changeCount(); });
}

void WaylandPasteboard::awaitChange(qint64 from, std::stop_token stop)
{
    callBackend([&](const Backend& backend) { backend.pasteboard->awaitChange(from - backend.changesBefore, stop); });
}

bool WaylandPasteboard::passedX11By()
{
    return callBackend([](const Backend& backend) { return backend.pasteboard->passedX11By(); });
}

bool WaylandPasteboard::isHandedOn(const PasteboardCopy& former, qint64 last)
{
    return callBackend([&](const Backend& backend) {
        PasteboardCopy there = former;
        there.change -= backend.changesBefore;
        return backend.pasteboard->isHandedOn(there, last - backend.changesBefore);
    });
}

bool WaylandPasteboard::mayBringBackOlderText()
{
    return callBackend([](const Backend& backend) { return backend.pasteboard->mayBringBackOlderText(); });
}

std::optional<qint64> WaylandPasteboard::lengthOfText()
{
    return callBackend([](const Backend& backend) { return backend.pasteboard->lengthOfText(); });
}

QSet<QString> WaylandPasteboard::typeNames(const PasteboardPatience& patience)
{
    return callBackend([&](const Backend& backend) { return backend.pasteboard->typeNames(patience); });
}

std::unique_ptr<PasteboardContents> WaylandPasteboard::contents(const PasteboardPatience& patience)
{
    return callBackend([&](const Backend& backend) { return backend.pasteboard->contents(patience); });
}

std::optional<QByteArray> WaylandPasteboard::textAtOnce(qint64 maximumBytes)
{
    return callBackend([&](const Backend& backend) { return backend.pasteboard->textAtOnce(maximumBytes); });
}

void WaylandPasteboard::write(const QList<PasteboardRepresentation>& representations)
{
    callBackend([&](const Backend& backend) { backend.pasteboard->write(representations); });
}

void WaylandPasteboard::waitUntilReplaced()
{
    callBackend([](const Backend& backend) { backend.pasteboard->waitUntilReplaced(); });
}

std::optional<qint64> WaylandPasteboard::readCount()
{
    return callBackend([](const Backend& backend) { return backend.pasteboard->readCount(); });
}

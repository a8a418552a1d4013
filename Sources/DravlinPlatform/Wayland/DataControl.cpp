#include "Wayland/DataControl.h"

#include <csignal>
#include <fcntl.h>
#include <poll.h>
#include <sys/socket.h>

using namespace Wayland;
using Protocol = DataControlProtocol;

namespace {

constexpr std::chrono::seconds patience{3}; // while the desktop starts, the compositor has much to do
constexpr std::chrono::milliseconds quickerThanPeople{50}; // select and copy
constexpr std::chrono::milliseconds longestFilling{250};

template <typename... Arguments>
void request(wl_proxy* object, quint32 what, Arguments... arguments)
{
    wl_proxy_marshal_flags(object, what, nullptr, 1, 0, arguments...);
}

// Asks for an object. The request has a place for its number before all that it carries.
template <typename... Arguments>
wl_proxy* create(const wl_interface& kind, wl_proxy* object, quint32 what, Arguments... arguments)
{
    return wl_proxy_marshal_flags(object, what, &kind, 1, 0, nullptr, arguments...);
}

void destroy(wl_proxy* object, quint32 what)
{
    wl_proxy_marshal_flags(object, what, nullptr, 1, WL_MARSHAL_FLAG_DESTROY);
}

wl_proxy* objectOf(const wl_argument& argument) { return reinterpret_cast<wl_proxy*>(argument.o); }

}

DataControl::DataControl(wl_display* display) : m_display(display)
{
    if (!display)
        throw Error(DesktopError::notReachable);
    m_thread = std::thread([this] { serve(); });
}

DataControl::DataControl() : DataControl(wl_display_connect(nullptr))
{
    Lock lock(m_mutex);
    auto* const display = reinterpret_cast<wl_proxy*>(m_display);
    m_registry = listenTo<&DataControl::onRegistry>(create(wl_registry_interface, display, WL_DISPLAY_GET_REGISTRY));
    catchUp(lock, QDeadlineTimer(patience));
    if (!m_manager || !m_seat)
        throw Error(DesktopError::notReachable);
    m_device = listenTo<&DataControl::onDevice>(create(m_protocol->device, m_manager, Protocol::createDevice, m_seat));
    catchUp(lock, QDeadlineTimer(patience));
    m_changeCount = 0; // what was there before is no change
}

DataControl::~DataControl()
{
    ::shutdown(wl_display_get_fd(m_display), SHUT_RDWR); // which the thread hears
    m_thread.join();
    for (wl_proxy* object : m_offers.keys() + m_sources.keys() + QList{m_device, m_seat, m_manager, m_registry}) {
        if (object)
            wl_proxy_destroy(object);
    }
    wl_display_disconnect(m_display);
}

DataControl::Selection DataControl::selection()
{
    const Lock lock(m_mutex);
    if (m_hasEnded)
        throw Error(DesktopError::notReachable);
    return {m_changeCount, m_offers.value(m_selected), m_isForMouseToo, m_fillingFormats, m_filling};
}

void DataControl::awaitChange(qint64 from, std::stop_token stop)
{
    Lock lock(m_mutex);
    m_news.wait(lock, stop, [&] { return m_hasEnded || m_changeCount != from; });
}

void DataControl::receive(const Selection& selection, const QByteArray& format, const Descriptor& pipe)
{
    const Lock lock(m_mutex);
    if (selection.changeCount != m_changeCount || !m_selected)
        return;
    request(m_selected, Protocol::receive, format.constData(), pipe.get());
    if (wl_display_flush(m_display) < 0 && errno != EAGAIN)
        throw Error(DesktopError::notReachable); // what isn't sent would hold the pipe open
}

bool DataControl::isPresent(const Selection& selection, const QDeadlineTimer& deadline)
{
    Lock lock(m_mutex);
    catchUp(lock, deadline);
    return selection.changeCount == m_changeCount;
}

void DataControl::offer(const Formats& formats)
{
    Lock lock(m_mutex);
    wl_proxy* const source =
        listenTo<&DataControl::onSource>(create(m_protocol->source, m_manager, Protocol::createSource));
    m_sources.insert(source, formats);
    for (const QByteArray& format : formats.keys())
        request(source, Protocol::addFormat, format.constData());
    request(m_device, Protocol::setSelection, source);
    catchUp(lock, QDeadlineTimer(patience));
}

void DataControl::waitUntilLost()
{
    Lock lock(m_mutex);
    m_news.wait(lock, [this] { return m_hasEnded || m_sources.isEmpty(); });
}

// The compositor answers in order: after this, all that it said before is known.
void DataControl::catchUp(Lock& lock, const QDeadlineTimer& deadline)
{
    auto* const display = reinterpret_cast<wl_proxy*>(m_display);
    listenTo<&DataControl::onAnswer>(create(wl_callback_interface, display, WL_DISPLAY_SYNC));
    const qint64 question = ++m_questions;
    wl_display_flush(m_display);
    const bool hasNews =
        m_news.wait_for(lock, deadline.remainingTimeAsDuration(), [&] { return m_hasEnded || m_answers >= question; });
    if (m_hasEnded)
        throw Error(DesktopError::notReachable);
    if (!hasNews)
        throw Error(DesktopError::noAnswer);
}

void DataControl::serve()
{
    sigset_t brokenPipe; // whoever pastes may stop in the middle
    sigemptyset(&brokenPipe);
    sigaddset(&brokenPipe, SIGPIPE);
    ::pthread_sigmask(SIG_BLOCK, &brokenPipe, nullptr);

    while (awaitEvents()) {
        continueTransfers();
        const Lock lock(m_mutex);
        if (wl_display_dispatch_pending(m_display) < 0)
            break;
        m_news.notify_all();
    }
    const Lock lock(m_mutex);
    m_hasEnded = true;
    m_news.notify_all();
}

// False once the compositor has hung up.
bool DataControl::awaitEvents()
{
    if (wl_display_prepare_read(m_display) != 0)
        return true; // some are here already
    wl_display_flush(m_display);
    std::vector<pollfd> watched{{wl_display_get_fd(m_display), POLLIN, 0}};
    for (const Transfer& transfer : m_transfers)
        watched.push_back({transfer.pipe.get(), POLLOUT, 0});
    ::poll(watched.data(), watched.size(), -1);
    if (watched.front().revents != 0)
        return wl_display_read_events(m_display) == 0;
    wl_display_cancel_read(m_display);
    return true;
}

void DataControl::continueTransfers()
{
    std::erase_if(m_transfers, [](Transfer& transfer) {
        const auto rest = std::size_t(transfer.contents.size() - transfer.sent);
        const auto count = ::write(transfer.pipe.get(), transfer.contents.constData() + transfer.sent, rest);
        if (count < 0)
            return errno != EAGAIN && errno != EINTR;
        transfer.sent += count;
        return transfer.sent == transfer.contents.size();
    });
}

template <auto handle>
wl_proxy* DataControl::listenTo(wl_proxy* object)
{
    const auto dispatch = [](const void* self, void* sender, quint32 event, const wl_message*, wl_argument* arguments) {
        auto* const control = static_cast<DataControl*>(const_cast<void*>(self));
        (control->*handle)(static_cast<wl_proxy*>(sender), event, arguments);
        return 0;
    };
    wl_proxy_add_dispatcher(object, dispatch, this, nullptr);
    return object;
}

void DataControl::onRegistry(wl_proxy* registry, quint32 event, const wl_argument* arguments)
{
    constexpr quint32 global = 0;
    if (event != global)
        return;
    const quint32 number = arguments[0].u;
    const QByteArray name = arguments[1].s;
    const auto bind = [&](const wl_interface& kind, quint32 version) {
        return wl_proxy_marshal_flags(
            registry, WL_REGISTRY_BIND, &kind, version, 0, number, kind.name, version, nullptr);
    };
    if (!m_seat && name == wl_seat_interface.name) {
        m_seat = bind(wl_seat_interface, 1);
    } else if (const auto* protocol = m_manager ? nullptr : Protocol::withManager(name)) {
        m_protocol = protocol;
        m_manager = bind(protocol->manager, std::min(arguments[2].u, Protocol::withPrimarySelection));
    }
}

void DataControl::onAnswer(wl_proxy* question, quint32, const wl_argument*)
{
    ++m_answers;
    wl_proxy_destroy(question);
}

void DataControl::onDevice(wl_proxy*, quint32 event, const wl_argument* arguments)
{
    switch (event) {
    case Protocol::newOffer:
        m_offers.insert(listenTo<&DataControl::onOffer>(objectOf(arguments[0])), {});
        break;
    case Protocol::selection:
        if (m_filling.hasExpired()) {
            m_fillingFormats.clear();
            if (!m_selected)
                m_filling.setRemainingTime(longestFilling);
        }
        forget(m_selected);
        m_selected = objectOf(arguments[0]);
        ++m_changeCount;
        m_isForMouseToo = !m_atOnce.hasExpired();
        if (!m_filling.hasExpired())
            m_fillingFormats += m_offers.value(m_selected);
        break;
    case Protocol::primarySelection:
        forget(objectOf(arguments[0]));
        m_atOnce.setRemainingTime(quickerThanPeople);
        break;
    case Protocol::finished: // the seat has gone, and may come back as another
        ::shutdown(wl_display_get_fd(m_display), SHUT_RDWR);
        break;
    }
}

void DataControl::onOffer(wl_proxy* offer, quint32, const wl_argument* arguments)
{
    constexpr qsizetype mostFormats = 4096;
    if (QList<QByteArray>& formats = m_offers[offer]; formats.size() < mostFormats)
        formats.append(arguments[0].s);
}

void DataControl::onSource(wl_proxy* source, quint32 event, const wl_argument* arguments)
{
    if (event == Protocol::cancelled) {
        m_sources.remove(source);
        destroy(source, Protocol::destroySource);
        return;
    }
    Descriptor pipe(arguments[1].h);
    ::fcntl(pipe.get(), F_SETFL, ::fcntl(pipe.get(), F_GETFL) | O_NONBLOCK);
    m_transfers.push_back({std::move(pipe), m_sources.value(source).value(arguments[0].s)});
}

void DataControl::forget(wl_proxy* offer)
{
    if (m_offers.remove(offer) > 0)
        destroy(offer, Protocol::destroyOffer);
}

#include "Wayland/ActivationToken.h"

#include "Wayland/Object.h"

#include <mutex>

using namespace Wayland;
using Protocol = ActivationProtocol;

namespace {

const wl_interface* nothing[1] = {};
const wl_interface* serialAndSeat[2] = {nullptr, &wl_seat_interface};
const wl_message tokenRequests[4] = {{"set_serial", "uo", serialAndSeat}, {"set_app_id", "s", nothing},
    {"set_surface", "o", nothing}, {"commit", "", nothing}};
const wl_message tokenEvents[1] = {{"done", "s", nothing}};
const wl_interface* newToken[1] = {&Protocol::token};
const wl_message managerRequests[2] = {{"destroy", "", nothing}, {"get_activation_token", "n", newToken}};
const wl_message gnomeRequests[4] = {{"get_gtk_surface", "no", nullptr}, {"set_startup_id", "?s", nothing},
    {"system_bell", "?o", nullptr}, {"notify_launch", "3s", nothing}};
const wl_message gnomeEvents[1] = {{"capabilities", "u", nothing}};

class Desktop {
public:
    Desktop() : m_display(wl_display_connect(nullptr), wl_display_disconnect)
    {
        if (m_display)
            m_registry = listenTo<&Desktop::onRegistry>(wl_display_get_registry(m_display.get()), this);
    }

    // False where it has gone.
    bool catchUp()
    {
        if (!m_display)
            return false;
        const Object now = listenTo<&Desktop::onNow>(wl_display_sync(m_display.get()), this);
        return wl_display_roundtrip(m_display.get()) >= 0;
    }

    QByteArray token(const QByteArray& ours)
    {
        if (m_gnome) {
            // It believes us for a quarter of a minute, also once the start is over, which ends the busy pointer.
            for (const auto request : {Protocol::startBegins, Protocol::startIsOver})
                wl_proxy_marshal_flags(m_gnome.get(), request, nullptr, 3, 0, ours.constData());
            return wl_display_roundtrip(m_display.get()) < 0 ? QByteArray() : ours;
        }
        m_token.clear();
        if (!m_isTrusted || !m_manager || !m_seat)
            return {};
        const Object token = listenTo<&Desktop::onToken>(
            wl_proxy_marshal_flags(m_manager.get(), Protocol::getToken, &Protocol::token, 1, 0, nullptr), this);
        wl_proxy_marshal_flags(token.get(), Protocol::setSerial, nullptr, 1, 0, m_now, m_seat.get());
        wl_proxy_marshal_flags(token.get(), Protocol::commit, nullptr, 1, 0);
        wl_display_roundtrip(m_display.get());
        return m_token;
    }

private:
    void onRegistry(quint32 event, const wl_argument* arguments)
    {
        constexpr quint32 global = 0;
        if (event != global)
            return;
        const QByteArray name = arguments[1].s;
        const auto bind = [&](const wl_interface& kind, Object& object) {
            const quint32 version = std::min(arguments[2].u, quint32(kind.version));
            if (!object && name == kind.name)
                object.reset(wl_proxy_marshal_flags(m_registry.get(), WL_REGISTRY_BIND, &kind, version, 0,
                    arguments[0].u, kind.name, version, nullptr));
        };
        bind(Protocol::manager, m_manager);
        bind(wl_seat_interface, m_seat);
        bind(Protocol::gnome, m_gnome);
        m_isTrusted |= name == Protocol::listOfWindows;
    }
    void onNow(quint32, const wl_argument* arguments) { m_now = arguments[0].u; }
    void onToken(quint32, const wl_argument* arguments) { m_token = arguments[0].s; }

    const std::unique_ptr<wl_display, decltype(&wl_display_disconnect)> m_display;
    Object m_registry;
    bool m_isTrusted = false;
    Object m_manager;
    Object m_seat;
    Object m_gnome;
    quint32 m_now = 0; // tells KWin that the window which follows the launcher was left before
    QByteArray m_token;
};

}

const wl_interface Protocol::token{"xdg_activation_token_v1", 1, 4, tokenRequests, 1, tokenEvents};
const wl_interface Protocol::manager{"xdg_activation_v1", 1, 2, managerRequests, 0, nullptr};
const wl_interface Protocol::gnome{"gtk_shell1", 3, 4, gnomeRequests, 1, gnomeEvents};

QByteArray Wayland::activationToken(const QByteArray& ours)
{
    // Kept, since KWin 5 stands still for a tenth of a second while it makes sure who has connected. Never closed, as
    // threads may still ask at the end of the program.
    static std::mutex mutex;
    static std::unique_ptr<Desktop>& desktop = *new std::unique_ptr<Desktop>;
    const std::lock_guard lock(mutex);
    if (!desktop || !desktop->catchUp()) {
        desktop = std::make_unique<Desktop>();
        desktop->catchUp();
    }
    return desktop->token(ours);
}

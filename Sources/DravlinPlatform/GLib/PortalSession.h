#pragma once

#include "GLib/Objects.h"

#include <QList>

#include <atomic>
#include <chrono>
#include <functional>
#include <stop_token>

namespace GLib {

using Options = QList<std::pair<const char*, GVariant*>>;
GVariant* dictionary(const Options& options);

// Asks the desktop's portal, by which a Wayland desktop lets programs do what would else be its own. Throws
// DesktopError::refused, also when there is no portal.
Owned<GVariant> callPortal(const char* interface, const char* method, GVariant* arguments,
    std::chrono::milliseconds patience, GCancellable* cancellable = nullptr);

// A session with one of the portal's interfaces, on a thread that does nothing else: the user may take an hour to
// answer, and the session ends with whoever began it. All of it throws refused once the portal, the user or the stop
// ends it, or where there is no portal.
class PortalSession {
public:
    // No two sessions of Dravlin may have the same name. Desktops remember by it what they have allowed.
    PortalSession(const char* interface, const char* name, const std::stop_token& stop);
    ~PortalSession();
    PortalSession(const PortalSession&) = delete;
    PortalSession& operator=(const PortalSession&) = delete;

    // Whether this session told the portal Dravlin's name, which else is that of its unit.
    bool isIntroduced() const { return m_isIntroduced; }
    quint32 version();
    // Comes before all other requests.
    void begin(const Options& options = {});
    struct Response {
        bool isRefusal = true;
        Owned<GVariant> results;
    };
    // Comes by a signal once the user has made up their mind.
    Response ask(const char* method, const QList<GVariant*>& arguments, Options options);
    // Gives the results, and throws a refusal.
    Owned<GVariant> request(const char* method, const QList<GVariant*>& arguments, const Options& options);

    const QByteArray& path() const { return m_path; }
    // Calls back for each signal of the interface, while this waits for something.
    using Receiver = std::function<void(const QByteArray& signal, GVariant* arguments)>;
    void receiveSignals(const Receiver& receiver);
    void waitForEnd();

private:
    bool introduceDravlin();
    void end();
    void listen(const char* sender, const char* interface, const char* signal, const char* path, const char* argument,
        GDBusSignalFlags flags = G_DBUS_SIGNAL_FLAGS_NONE);
    void receive(const QByteArray& signal, GVariant* arguments);
    template <typename Condition>
    void waitUntil(Condition condition);

    const char* const m_interface;
    const QByteArray m_name;
    const std::unique_ptr<GMainContext, decltype(&g_main_context_unref)> m_events;
    const Owned<GCancellable> m_cancellable;
    Owned<GDBusConnection> m_bus;
    QList<guint> m_subscriptions;
    Owned<GVariant> m_response;
    QByteArray m_path;
    QByteArray m_question; // that the user has yet to answer
    Receiver m_receiver;
    bool m_isIntroduced = false;
    std::atomic<bool> m_isOver = false;
    const std::stop_callback<std::function<void()>> m_end;
};

}

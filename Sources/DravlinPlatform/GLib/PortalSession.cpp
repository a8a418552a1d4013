#include "GLib/PortalSession.h"

#include "Base/UserFolders.h"
#include "X11/DesktopError.h"

using namespace GLib;

namespace {

constexpr const char* portal = "org.freedesktop.portal.Desktop";
// GNOME's and KDE's own services do what the portal is asked for. It keeps quiet when they end and forget the session.
constexpr const char* desktopsPart = "org.freedesktop.impl.portal.desktop";
constexpr const char* portalPath = "/org/freedesktop/portal/desktop";
constexpr std::chrono::milliseconds timeToStart{25'000};

}

GVariant* GLib::dictionary(const Options& options)
{
    GVariantBuilder builder;
    g_variant_builder_init(&builder, G_VARIANT_TYPE_VARDICT);
    for (const auto& [name, value] : options)
        g_variant_builder_add(&builder, "{sv}", name, value);
    return g_variant_builder_end(&builder);
}

Owned<GVariant> GLib::callPortal(const char* interface, const char* method, GVariant* arguments,
    std::chrono::milliseconds patience, GCancellable* cancellable)
{
    const Owned<GVariant> held(g_variant_ref_sink(arguments));
    g_autoptr(GError) error = nullptr;
    const auto bus = sessionBus(cancellable);
    Owned<GVariant> answer(bus ? g_dbus_connection_call_sync(bus.get(), portal, portalPath, interface, method,
                               arguments, nullptr, G_DBUS_CALL_FLAGS_NONE, int(patience.count()), cancellable, &error)
                               : nullptr);
    if (error)
        qWarning("The desktop's portal refuses %s: %s", method, error->message);
    if (!answer)
        throw Error(DesktopError::refused);
    return answer;
}

PortalSession::PortalSession(const char* interface, const char* name, const std::stop_token& stop)
    : m_interface(interface), m_name(name), m_events(g_main_context_new(), g_main_context_unref),
      m_cancellable(g_cancellable_new()), m_end(stop, [this] { end(); })
{
    m_bus = sessionBus(m_cancellable.get());
    require(m_bus != nullptr, DesktopError::refused);
    m_isIntroduced = introduceDravlin();
    g_main_context_push_thread_default(m_events.get());
    for (const char* const service : {portal, desktopsPart})
        listen("org.freedesktop.DBus", "org.freedesktop.DBus", "NameOwnerChanged", nullptr, service,
            G_DBUS_SIGNAL_FLAGS_MATCH_ARG0_NAMESPACE);
}

PortalSession::~PortalSession()
{
    for (const guint subscription : m_subscriptions)
        g_dbus_connection_signal_unsubscribe(m_bus.get(), subscription);
    g_main_context_pop_thread_default(m_events.get());
    // The question first: told of both at once, GNOME leaves it on the screen, where it takes no answer any more.
    constexpr int patience = 1000;
    if (!m_question.isEmpty()) {
        const Owned<GVariant> closed(
            g_dbus_connection_call_sync(m_bus.get(), portal, m_question.constData(), "org.freedesktop.portal.Request",
                "Close", nullptr, nullptr, G_DBUS_CALL_FLAGS_NO_AUTO_START, patience, nullptr, nullptr));
    }
    if (!m_path.isEmpty())
        g_dbus_connection_call(m_bus.get(), portal, m_path.constData(), "org.freedesktop.portal.Session", "Close",
            nullptr, nullptr, G_DBUS_CALL_FLAGS_NO_AUTO_START, -1, nullptr, nullptr, nullptr);
    g_dbus_connection_flush_sync(m_bus.get(), nullptr, nullptr); // Dravlin may be about to end
}

// GNOME gives hot keys only to programs whose name it knows, which it else does for those alone that it has started
// itself. Portals refuse this for a program that isn't installed, or that has done it before, and old ones altogether.
bool PortalSession::introduceDravlin()
{
    const Owned<GVariant> name(
        g_variant_ref_sink(g_variant_new("(s@a{sv})", UserFolders::dravlin.toUtf8().constData(), dictionary({}))));
    const Owned<GVariant> answer(
        g_dbus_connection_call_sync(m_bus.get(), portal, portalPath, "org.freedesktop.host.portal.Registry", "Register",
            name.get(), nullptr, G_DBUS_CALL_FLAGS_NONE, int(timeToStart.count()), m_cancellable.get(), nullptr));
    return answer != nullptr;
}

void PortalSession::end()
{
    m_isOver = true;
    g_cancellable_cancel(m_cancellable.get());
    g_main_context_wakeup(m_events.get());
}

quint32 PortalSession::version()
{
    const auto answer = callPortal("org.freedesktop.DBus.Properties", "Get",
        g_variant_new("(ss)", m_interface, "version"), timeToStart, m_cancellable.get());
    g_autoptr(GVariant) version = nullptr;
    g_variant_get(answer.get(), "(v)", &version);
    return g_variant_is_of_type(version, G_VARIANT_TYPE_UINT32) ? g_variant_get_uint32(version) : 0;
}

void PortalSession::begin(const Options& options)
{
    const auto created = request(
        "CreateSession", {}, options + Options{{"session_handle_token", g_variant_new_string(m_name.constData())}});
    const char* path = nullptr;
    if (!g_variant_lookup(created.get(), "session_handle", "&s", &path) || !g_variant_is_object_path(path))
        throw Error(DesktopError::refused);
    m_path = path;
    listen(portal, "org.freedesktop.portal.Session", "Closed", path, nullptr);
}

PortalSession::Response PortalSession::ask(const char* method, const QList<GVariant*>& arguments, Options options)
{
    QByteArray sender = g_dbus_connection_get_unique_name(m_bus.get()) + 1; // without its colon
    sender.replace('.', '_');
    const QByteArray token = m_name + '_' + method;
    const QByteArray path = QByteArray(portalPath) + "/request/" + sender + '/' + token;
    listen(portal, "org.freedesktop.portal.Request", "Response", path.constData(), nullptr);
    options.append({"handle_token", g_variant_new_string(token.constData())});
    const QList<GVariant*> all = arguments + QList{dictionary(options)};
    m_question = path;
    // At login, the portal may take minutes to start, and then also does what was given up. It would keep a session
    // that nobody knows of, and GNOME's part crashes when it is asked for another one of that name.
    constexpr std::chrono::milliseconds noLimit{G_MAXINT};
    callPortal(m_interface, method, g_variant_new_tuple(all.constData(), std::size_t(all.size())), noLimit,
        m_cancellable.get());
    waitUntil([this] { return m_response != nullptr; });
    m_question.clear();
    const Owned<GVariant> response = std::exchange(m_response, nullptr);
    quint32 refusal = 0;
    g_variant_get_child(response.get(), 0, "u", &refusal);
    return {refusal != 0, Owned<GVariant>(g_variant_get_child_value(response.get(), 1))};
}

Owned<GVariant> PortalSession::request(const char* method, const QList<GVariant*>& arguments, const Options& options)
{
    Response response = ask(method, arguments, options);
    require(!response.isRefusal, DesktopError::refused);
    return std::move(response.results);
}

void PortalSession::receiveSignals(const Receiver& receiver)
{
    m_receiver = receiver;
    listen(portal, m_interface, nullptr, portalPath, nullptr);
}

void PortalSession::waitForEnd()
{
    waitUntil([] { return false; });
}

void PortalSession::listen(const char* sender, const char* interface, const char* signal, const char* path,
    const char* argument, GDBusSignalFlags flags)
{
    const auto receive = [](GDBusConnection*, const char*, const char*, const char*, const char* name,
                             GVariant* arguments,
                             void* self) { static_cast<PortalSession*>(self)->receive(name, arguments); };
    m_subscriptions.append(g_dbus_connection_signal_subscribe(
        m_bus.get(), sender, interface, signal, path, argument, flags, receive, this, nullptr));
}

void PortalSession::receive(const QByteArray& signal, GVariant* arguments)
{
    if (signal == "Response" && g_variant_is_of_type(arguments, G_VARIANT_TYPE("(ua{sv})"))) {
        m_response.reset(g_variant_ref(arguments));
    } else if (signal == "Closed") {
        m_isOver = true;
    } else if (signal == "NameOwnerChanged") {
        const char* newOwner = nullptr;
        g_variant_get(arguments, "(&s&s&s)", nullptr, nullptr, &newOwner);
        m_isOver = m_isOver || QByteArrayView(newOwner).isEmpty();
    } else if (m_receiver) {
        m_receiver(signal, arguments);
    }
}

template <typename Condition>
void PortalSession::waitUntil(Condition condition)
{
    while (!condition()) {
        if (m_isOver)
            throw Error(DesktopError::refused);
        g_main_context_iteration(m_events.get(), true);
    }
}

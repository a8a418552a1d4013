#include "Desktop/KeyboardPortal.h"

#include "Desktop/ApplicationWindows.h"
#include "GLib/Objects.h"
#include "System/PreferenceSuite.h"

#include <QScopeGuard>

#include <condition_variable>
#include <thread>

using namespace Qt::StringLiterals;
using KeyboardPortal::Access;

namespace {

constexpr const char* portal = "org.freedesktop.portal.Desktop";
constexpr const char* remoteDesktop = "org.freedesktop.portal.RemoteDesktop";
constexpr quint32 keyboardDevice = 1;

const QString restoreTokenKey = u"keyboardRestoreToken"_s;

struct Session {
    QByteArray path;
    bool isRemembered = false; // the next one begins without a question
};

using Value = GLib::Owned<GVariant>;
using Options = QList<std::pair<const char*, GVariant*>>;

GVariant* dictionary(const Options& options)
{
    GVariantBuilder builder;
    g_variant_builder_init(&builder, G_VARIANT_TYPE_VARDICT);
    for (const auto& [name, value] : options)
        g_variant_builder_add(&builder, "{sv}", name, value);
    return g_variant_builder_end(&builder);
}

// Throws refused, also when there is no portal.
Value call(const char* interface, const char* method, GVariant* arguments, std::chrono::milliseconds patience,
    GCancellable* cancellable = nullptr)
{
    const Value held(g_variant_ref_sink(arguments));
    g_autoptr(GError) error = nullptr;
    const auto bus = GLib::sessionBus(cancellable);
    Value answer(bus ? g_dbus_connection_call_sync(bus.get(), portal, "/org/freedesktop/portal/desktop", interface,
                     method, arguments, nullptr, G_DBUS_CALL_FLAGS_NONE, int(patience.count()), cancellable, &error)
                     : nullptr);
    if (error)
        qWarning("The desktop's portal refuses %s: %s", method, error->message);
    if (!answer)
        throw Error(DesktopError::refused);
    return answer;
}

// With the portal, on a thread that does nothing else: the user may take an hour to answer, and the session ends with
// whoever began it. All of it throws refused once the portal, the user or Dravlin ends the session.
class Conversation {
public:
    explicit Conversation(const std::stop_token& stop)
        : m_events(g_main_context_new(), g_main_context_unref), m_cancellable(g_cancellable_new()),
          m_end(stop, [this] { end(); })
    {
        g_main_context_push_thread_default(m_events.get());
        m_bus = GLib::sessionBus(m_cancellable.get());
        if (m_bus)
            listen("org.freedesktop.DBus", "org.freedesktop.DBus", "NameOwnerChanged", nullptr, portal);
    }
    ~Conversation()
    {
        for (const guint subscription : m_subscriptions)
            g_dbus_connection_signal_unsubscribe(m_bus.get(), subscription);
        g_main_context_pop_thread_default(m_events.get());
    }
    Conversation(const Conversation&) = delete;
    Conversation& operator=(const Conversation&) = delete;

    // Gives one in which keys may be pressed.
    Session beginSession()
    {
        const bool isRemembering = portalVersion() >= 2;
        const Value created = request("CreateSession", {}, {{"session_handle_token", g_variant_new_string("dravlin")}});
        const char* path = nullptr;
        if (!g_variant_lookup(created.get(), "session_handle", "&s", &path) || !g_variant_is_object_path(path))
            throw Error(DesktopError::refused);
        listen(portal, "org.freedesktop.portal.Session", "Closed", path, nullptr);

        Options wishes{{"types", g_variant_new_uint32(keyboardDevice)}};
        if (isRemembering)
            wishes += memoryOptions();
        request("SelectDevices", {g_variant_new_object_path(path)}, wishes);
        const Value started =
            request("Start", {g_variant_new_object_path(path), g_variant_new_string(askingWindow().constData())}, {});
        quint32 devices = 0;
        if (!g_variant_lookup(started.get(), "devices", "u", &devices) || !(devices & keyboardDevice))
            throw Error(DesktopError::refused);
        return {path, remember(started.get())};
    }

    void waitForEnd()
    {
        waitUntil([] { return false; });
    }

private:
    void end()
    {
        m_isOver = true;
        g_cancellable_cancel(m_cancellable.get());
        g_main_context_wakeup(m_events.get());
    }

    void listen(const char* sender, const char* interface, const char* signal, const char* path, const char* argument)
    {
        const auto receive = [](GDBusConnection*, const char*, const char*, const char*, const char* name,
                                 GVariant* arguments,
                                 void* self) { static_cast<Conversation*>(self)->receive(name, arguments); };
        m_subscriptions.append(g_dbus_connection_signal_subscribe(
            m_bus.get(), sender, interface, signal, path, argument, G_DBUS_SIGNAL_FLAGS_NONE, receive, this, nullptr));
    }

    void receive(const QByteArray& signal, GVariant* arguments)
    {
        if (signal == "Response" && g_variant_is_of_type(arguments, G_VARIANT_TYPE("(ua{sv})"))) {
            m_response.reset(g_variant_ref(arguments));
        } else if (signal == "Closed") {
            m_isOver = true;
        } else if (signal == "NameOwnerChanged") {
            const char* newOwner = nullptr;
            g_variant_get(arguments, "(&s&s&s)", nullptr, nullptr, &newOwner);
            m_isOver = m_isOver || QByteArrayView(newOwner).isEmpty();
        }
    }

    template <typename Condition>
    void waitUntil(Condition condition)
    {
        while (!condition()) {
            if (m_isOver)
                throw Error(DesktopError::refused);
            g_main_context_iteration(m_events.get(), true);
        }
    }

    Value call(const char* interface, const char* method, GVariant* arguments)
    {
        constexpr std::chrono::seconds timeToStart{25};
        return ::call(interface, method, arguments, timeToStart, m_cancellable.get());
    }

    quint32 portalVersion()
    {
        const Value answer =
            call("org.freedesktop.DBus.Properties", "Get", g_variant_new("(ss)", remoteDesktop, "version"));
        g_autoptr(GVariant) version = nullptr;
        g_variant_get(answer.get(), "(v)", &version);
        return g_variant_is_of_type(version, G_VARIANT_TYPE_UINT32) ? g_variant_get_uint32(version) : 0;
    }

    // Gives the results, which come by a signal once the user has made up their mind.
    Value request(const char* method, QList<GVariant*> arguments, Options options)
    {
        QByteArray sender = g_dbus_connection_get_unique_name(m_bus.get()) + 1; // without its colon
        sender.replace('.', '_');
        const QByteArray path = "/org/freedesktop/portal/desktop/request/" + sender + '/' + method;
        listen(portal, "org.freedesktop.portal.Request", "Response", path.constData(), nullptr);
        options.append({"handle_token", g_variant_new_string(method)});
        arguments.append(dictionary(options));
        call(remoteDesktop, method, g_variant_new_tuple(arguments.constData(), std::size_t(arguments.size())));

        waitUntil([this] { return m_response != nullptr; });
        const Value response = std::exchange(m_response, nullptr);
        quint32 refusal = 0;
        g_variant_get_child(response.get(), 0, "u", &refusal);
        require(refusal == 0, DesktopError::refused);
        return Value(g_variant_get_child_value(response.get(), 1));
    }

    // The question belongs to the launcher, which would cover it.
    static QByteArray askingWindow()
    {
        const auto window = ApplicationWindows::active();
        return window && !window->isNative ? "x11:" + QByteArray::number(window->id, 16) : QByteArray();
    }

    static Options memoryOptions()
    {
        constexpr quint32 untilRevoked = 2;
        Options options{{"persist_mode", g_variant_new_uint32(untilRevoked)}};
        const Json::Value token = PreferenceSuite(consentSuite).value(restoreTokenKey);
        if (const auto* const text = std::get_if<QString>(&token.content))
            options.append({"restore_token", g_variant_new_string(text->toUtf8().constData())});
        return options;
    }

    // Each is good for one session.
    static bool remember(GVariant* results)
    {
        const char* token = nullptr;
        if (!g_variant_lookup(results, "restore_token", "&s", &token))
            return false;
        try {
            PreferenceSuite(consentSuite).change([&](Json::Object& values) {
                values[restoreTokenKey] = Json::write(QString::fromUtf8(token));
            });
            return true;
        } catch (const AnyError& error) {
            qWarning("The desktop will ask again at the next start: %s", error.what());
            return false;
        }
    }

    const std::unique_ptr<GMainContext, decltype(&g_main_context_unref)> m_events;
    const GLib::Owned<GCancellable> m_cancellable;
    GLib::Owned<GDBusConnection> m_bus;
    QList<guint> m_subscriptions;
    Value m_response;
    std::atomic<bool> m_isOver = false;
    const std::stop_callback<std::function<void()>> m_end;
};

// What the whole program knows of it.
class Keyboard {
public:
    Access access(std::chrono::milliseconds patience)
    {
        std::unique_lock lock(m_mutex);
        if (!m_conversation.joinable() || m_canResume) {
            m_access = Access::undecided;
            m_canResume = false;
            m_conversation = std::jthread([this](const std::stop_token& stop) { converse(stop); });
        }
        m_decided.wait_for(lock, patience, [this] { return m_access != Access::undecided; });
        return m_access;
    }

    QByteArray session()
    {
        const std::lock_guard lock(m_mutex);
        return m_session.path;
    }

private:
    void converse(const std::stop_token& stop)
    {
        try {
            Conversation conversation(stop);
            decide(Access::allowed, conversation.beginSession());
            conversation.waitForEnd();
        } catch (const Error<DesktopError>&) {
            decide(Access::refused, {});
        }
    }

    void decide(Access access, const Session& session)
    {
        const std::lock_guard lock(m_mutex);
        m_access = access;
        m_canResume = access == Access::refused && m_session.isRemembered; // GNOME ends sessions with each screen lock
        m_session = session;
        m_decided.notify_all();
    }

    std::mutex m_mutex;
    std::condition_variable m_decided;
    Access m_access = Access::undecided;
    bool m_canResume = false;
    Session m_session; // no path while there is none
    std::jthread m_conversation;
};

Keyboard& theKeyboard()
{
    static Keyboard keyboard;
    return keyboard;
}

}

Access KeyboardPortal::access(std::chrono::milliseconds patience) { return theKeyboard().access(patience); }

void KeyboardPortal::press(const QList<int>& keys)
{
    constexpr std::chrono::seconds patience{1};
    enum State : quint32 { released, pressed };
    const QByteArray session = theKeyboard().session();
    if (session.isEmpty())
        throw Error(DesktopError::refused);
    const auto send = [&](int key, State state) {
        call(remoteDesktop, "NotifyKeyboardKeycode",
            g_variant_new("(o@a{sv}iu)", session.constData(), dictionary({}), key, state), patience);
    };
    QList<int> latestFirst;
    const auto letGo = qScopeGuard([&] {
        for (const int key : latestFirst) {
            try {
                send(key, released);
            } catch (const Error<DesktopError>&) { // with the session, its keys go up too
            }
        }
    });
    for (const int key : keys) {
        latestFirst.prepend(key); // may be down even if that fails, and the user would go on typing with Ctrl
        send(key, pressed);
    }
}

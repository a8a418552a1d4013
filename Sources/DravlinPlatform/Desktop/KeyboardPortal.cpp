#include "Desktop/KeyboardPortal.h"

#include "Desktop/ApplicationWindows.h"
#include "GLib/PortalSession.h"
#include "System/PreferenceSuite.h"

#include <QScopeGuard>

#include <condition_variable>
#include <thread>

using namespace Qt::StringLiterals;
using KeyboardPortal::Access;

namespace {

constexpr const char* remoteDesktop = "org.freedesktop.portal.RemoteDesktop";
constexpr quint32 keyboardDevice = 1;

const QString restoreTokenKey = u"keyboardRestoreToken"_s;

struct Session {
    QByteArray path;
    bool isRemembered = false; // the next one begins without a question
};

// The question belongs to the launcher, which would cover it.
QByteArray askingWindow()
{
    const auto window = ApplicationWindows::active();
    return window && !window->isNative ? "x11:" + QByteArray::number(window->id, 16) : QByteArray();
}

GLib::Options memoryOptions()
{
    constexpr quint32 untilRevoked = 2;
    GLib::Options options{{"persist_mode", g_variant_new_uint32(untilRevoked)}};
    const Json::Value token = PreferenceSuite(consentSuite).value(restoreTokenKey);
    if (const auto* const text = std::get_if<QString>(&token.content))
        options.append({"restore_token", g_variant_new_string(text->toUtf8().constData())});
    return options;
}

// Each is good for one session.
bool remember(GVariant* results)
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

// From here on keys may be pressed.
Session begin(GLib::PortalSession& session)
{
    const bool isRemembering = session.version() >= 2;
    session.begin();
    GLib::Options wishes{{"types", g_variant_new_uint32(keyboardDevice)}};
    if (isRemembering)
        wishes += memoryOptions();
    const QByteArray& path = session.path();
    session.request("SelectDevices", {g_variant_new_object_path(path.constData())}, wishes);
    const auto started = session.request(
        "Start", {g_variant_new_object_path(path.constData()), g_variant_new_string(askingWindow().constData())}, {});
    quint32 devices = 0;
    if (!g_variant_lookup(started.get(), "devices", "u", &devices) || !(devices & keyboardDevice))
        throw Error(DesktopError::refused);
    return {path, remember(started.get())};
}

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
            GLib::PortalSession session(remoteDesktop, "dravlin_keyboard", stop);
            decide(Access::allowed, begin(session));
            session.waitForEnd();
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
        GLib::callPortal(remoteDesktop, "NotifyKeyboardKeycode",
            g_variant_new("(o@a{sv}iu)", session.constData(), GLib::dictionary({}), key, state), patience);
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

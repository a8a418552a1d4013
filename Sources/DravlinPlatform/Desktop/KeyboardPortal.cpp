#include "Desktop/KeyboardPortal.h"

#include "Desktop/AskingWindow.h"
#include "GLib/PortalSession.h"
#include "GLib/Settings.h"
#include "Pasteboard/PolledStop.h"
#include "System/OwnOfDesktop.h"
#include "System/PreferenceSuite.h"
#include "Wayland/VirtualKeyboard.h"
#include "X11/Connection.h"

#include <QDeadlineTimer>
#include <QScopeGuard>

#include <condition_variable>
#include <thread>

using namespace Qt::StringLiterals;

namespace {

constexpr const char* remoteDesktop = "org.freedesktop.portal.RemoteDesktop";
constexpr quint32 keyboardDevice = 1;

QString restoreTokenKey() { return ownOfDesktop(consentSuite, u"keyboardRestoreToken"_s); }

GLib::Options memoryOptions()
{
    constexpr quint32 untilRevoked = 2;
    GLib::Options options{{"persist_mode", g_variant_new_uint32(untilRevoked)}};
    const Json::Value token = PreferenceSuite(consentSuite).value(restoreTokenKey());
    if (const auto* const text = std::get_if<QString>(&token.content))
        options.append({"restore_token", g_variant_new_string(text->toUtf8().constData())});
    return options;
}

// How long GNOME wants a key to be down before it counts, for whoever touches others by mistake. Mostly nothing.
std::chrono::milliseconds timeToCount()
{
    const auto settings = GLib::settings("org.gnome.desktop.a11y.keyboard", "slowkeys-enable");
    const bool isSlow = settings && g_settings_get_boolean(settings.get(), "slowkeys-enable");
    return std::chrono::milliseconds(isSlow ? g_settings_get_int(settings.get(), "slowkeys-delay") : 0);
}

// Each is good for one session.
void remember(GVariant* results)
{
    const char* token = nullptr;
    if (!g_variant_lookup(results, "restore_token", "&s", &token))
        return;
    try {
        const QString key = restoreTokenKey();
        PreferenceSuite(consentSuite).change([&](Json::Object& values) {
            values[key] = Json::write(QString::fromUtf8(token));
        });
    } catch (const AnyError& error) {
        qWarning("The desktop will ask again: %s", error.what());
    }
}

// GNOME 43 can't remember an answer, and asks again after each locked screen. It then leaves the keyboard to the window
// that asks.
void letAnswerByKeys(const std::stop_token& isAnswered, const std::optional<ApplicationWindow>& asking)
{
    if (!asking || asking->isNative)
        return;
    try {
        const PolledStop answered(isAnswered);
        X11::Connection connection;
        constexpr quint32 changes = XCB_EVENT_MASK_PROPERTY_CHANGE; // such as one of the list of windows
        xcb_change_window_attributes(connection, connection.root(), XCB_CW_EVENT_MASK, &changes);
        const auto isQuestion = [&](quint32 window) {
            return connection.client(window) != connection.client(asking->id)
                && connection.number(window, "WM_TRANSIENT_FOR") == asking->id;
        };
        do {
            const QList<quint32> windows = connection.numbers(connection.root(), "_NET_CLIENT_LIST");
            const auto question = std::ranges::find_if(windows, isQuestion);
            if (question == windows.end())
                continue;
            if (ApplicationWindows::isActive(*asking)) // else the user has gone on
                ApplicationWindows::activate({.id = *question});
            return;
        } while (connection.nextEvent(QDeadlineTimer(QDeadlineTimer::Forever), answered.descriptor()));
    } catch (const Error<DesktopError>&) { // then it is answered by the mouse
    }
}

// From here on keys may be pressed.
void begin(GLib::PortalSession& session, const std::function<void()>& beforeQuestion)
{
    const bool isRemembering = session.version() >= 2;
    session.begin();
    GLib::Options wishes{{"types", g_variant_new_uint32(keyboardDevice)}};
    if (isRemembering)
        wishes += memoryOptions();
    const QByteArray& path = session.path();
    session.request("SelectDevices", {g_variant_new_object_path(path.constData())}, wishes);
    beforeQuestion();
    const auto asking = ApplicationWindows::active();
    const std::jthread keys(letAnswerByKeys, asking);
    const auto started = session.request("Start",
        {g_variant_new_object_path(path.constData()), g_variant_new_string(nameForPortal(asking).constData())}, {});
    quint32 devices = 0;
    if (!g_variant_lookup(started.get(), "devices", "u", &devices) || !(devices & keyboardDevice))
        throw Error(DesktopError::refused);
    remember(started.get());
}

using Change = Wayland::VirtualKeyboard::Change;
using Send = std::function<void(Change, int key)>;

Send throughPortal(const QByteArray& session)
{
    return [session](Change change, int key) {
        constexpr std::chrono::seconds patience{1};
        GLib::callPortal(remoteDesktop, "NotifyKeyboardKeycode",
            g_variant_new("(o@a{sv}iu)", session.constData(), GLib::dictionary({}), key, quint32(change)), patience);
    };
}

// What the whole program knows of it.
class Keyboard {
public:
    bool isAllowed(const std::stop_token& stop, const std::function<void()>& beforeQuestion)
    {
        std::unique_lock lock(m_mutex);
        if (m_state == State::over) {
            m_state = State::begun;
            m_conversation = std::jthread([this](const std::stop_token& end) { converse(end); });
        }
        m_changed.wait(lock, stop, [this] { return m_state != State::begun; });
        if (m_state == State::asked) {
            lock.unlock();
            beforeQuestion();
            lock.lock();
            m_changed.wait(lock, stop, [this] { return m_state != State::asked; });
        }
        if (m_state != State::allowed && m_state != State::over) { // the next one to ask begins anew
            m_conversation.request_stop();
            m_changed.wait(lock, [this] { return m_state == State::over || isAllowedForGood(); });
        }
        return m_state == State::allowed;
    }

    // Throws refused.
    Send keys()
    {
        const std::lock_guard lock(m_mutex);
        require(m_state == State::allowed, DesktopError::refused);
        if (!isAllowedForGood())
            return throughPortal(m_session);
        return [keyboard = std::make_shared<Wayland::VirtualKeyboard>(m_keymap)](
                   Change change, int key) { keyboard->send(change, key); };
    }

private:
    enum class State { over, begun, asked, allowed };

    bool isAllowedForGood() const { return m_state == State::allowed && m_session.isEmpty(); }

    void converse(const std::stop_token& end)
    {
        try {
            const Wayland::VirtualKeyboard isPossible(m_keymap);
            return become(State::allowed); // without a question
        } catch (const Error<DesktopError>&) { // GNOME and KDE have a portal instead
        }
        try {
            GLib::PortalSession session(remoteDesktop, "dravlin_keyboard", end);
            begin(session, [this] { become(State::asked); });
            become(State::allowed, session.path());
            session.waitForEnd();
        } catch (const Error<DesktopError>&) { // the user said no, or the desktop ended it
        }
        become(State::over);
    }

    void become(State state, const QByteArray& session = {})
    {
        const std::lock_guard lock(m_mutex);
        m_state = state;
        m_session = session;
        m_changed.notify_all();
    }

    std::mutex m_mutex;
    std::condition_variable_any m_changed;
    State m_state = State::over;
    QByteArray m_session; // while the portal allows it
    Wayland::Keymap m_keymap; // of the last keyboard of ours, where that takes no portal
    std::jthread m_conversation;
};

Keyboard& theKeyboard()
{
    static Keyboard keyboard;
    return keyboard;
}

}

bool KeyboardPortal::isAllowed(const std::stop_token& stop, const std::function<void()>& beforeQuestion)
{
    return theKeyboard().isAllowed(stop, beforeQuestion);
}

void KeyboardPortal::press(const QList<int>& keys, const std::function<bool()>& haveWorked)
{
    using namespace std::chrono_literals;
    const Send send = theKeyboard().keys();
    QList<int> latestFirst;
    const auto letGo = qScopeGuard([&] {
        for (const int key : latestFirst) {
            try {
                send(Change::release, key);
            } catch (const Error<DesktopError>&) { // with the session, its keys go up too
            }
        }
    });
    for (const int key : keys) {
        latestFirst.prepend(key); // may be down even if that fails, and the user would go on typing with Ctrl
        send(Change::press, key);
    }
    for (const QDeadlineTimer longest(200ms + timeToCount()); !haveWorked() && !longest.hasExpired();)
        std::this_thread::sleep_for(1ms);
}

#include "Desktop/GlobalHotKeys.h"

#include "Desktop/DesktopWords.h"
#include "X11/Keyboard.h"

#include <QAbstractNativeEventFilter>
#include <QGuiApplication>
#include <QSocketNotifier>

#include <atomic>

using namespace Qt::StringLiterals;

namespace {

constexpr quint16 withoutMouseButtons = 0xFF;
const QString launcherKeys = u"⌥ Space"_s; // most desktops keep these for a menu of theirs
std::atomic<bool> areLauncherKeysTaken = false;

struct Chord {
    quint16 modifiers = 0;
    xcb_keysym_t key = XCB_NO_SYMBOL;
};

Chord chord(const QString& keys)
{
    static const QHash<QChar, quint16> signs = {
        {u'⌥', XCB_MOD_MASK_1}, {u'⇧', XCB_MOD_MASK_SHIFT}, {u'⌘', XCB_MOD_MASK_CONTROL}};
    Chord found;
    QString rest = keys;
    while (!rest.isEmpty() && signs.contains(rest.front())) {
        found.modifiers |= signs[rest.front()];
        rest.remove(0, 1);
    }
    rest = rest.trimmed();
    if (rest == "Space"_L1)
        found.key = u' ';
    else if (rest.size() == 1)
        found.key = rest.front().toLower().unicode(); // for Latin letters and signs, the symbol is the character
    return found;
}

// Throws DesktopError::notReachable.
xcb_connection_t* connectionOfWindows()
{
    const auto* const x11 = qGuiApp->nativeInterface<QNativeInterface::QX11Application>();
    return x11 && x11->connection() ? x11->connection() : throw Error(DesktopError::notReachable);
}

}

// While a hot key is down, all keys go to whoever has taken it. Our windows do that, so that they get what is typed
// before it is up again.
class GlobalHotKeys::Grabs : public QAbstractNativeEventFilter {
public:
    Grabs()
        : m_windows(connectionOfWindows()), m_notifier(xcb_get_file_descriptor(m_connection), QSocketNotifier::Read),
          m_keyboardEvent(X11::Keyboard::watch(m_connection)), m_keyboard(std::in_place, m_connection),
          m_numLock(m_keyboard->numLock())
    {
        QObject::connect(&m_notifier, &QSocketNotifier::activated, [this] { handleEvents(); });
        QCoreApplication::instance()->installNativeEventFilter(this);
    }
    ~Grabs() override
    {
        for (HotKey& hotKey : m_hotKeys) {
            if (hotKey.isHeld)
                release(hotKey);
        }
    }

    void add(const QString& keys, const std::function<void()>& pressed)
    {
        const Chord wanted = chord(keys);
        HotKey& added = m_hotKeys.emplaceBack(HotKey{keys, wanted, pressed, m_keyboard->key(wanted.key)});
        grab(added);
        if (!added.isHeld)
            throw Error(added.code ? HotKeyError::heldByAnotherProgram : HotKeyError::noSuchKey, {keys});
    }

    void leaveToOthers(const QSet<QString>& keys)
    {
        for (HotKey& hotKey : m_hotKeys) {
            hotKey.isLeft = keys.contains(hotKey.keys);
            if (hotKey.isLeft && hotKey.isHeld)
                release(hotKey);
        }
        grabMissing();
    }

    void tryRefusedAgain() { grabMissing(); }

    bool nativeEventFilter(const QByteArray&, void* message, qintptr*) override
    {
        const auto& event = *static_cast<const xcb_generic_event_t*>(message);
        const auto type = event.response_type & 0x7F;
        return (type == XCB_KEY_PRESS || type == XCB_KEY_RELEASE)
            && handle(reinterpret_cast<const xcb_key_press_event_t&>(event), type == XCB_KEY_PRESS);
    }

private:
    struct HotKey {
        QString keys;
        Chord chord;
        std::function<void()> pressed;
        std::optional<quint8> code;
        bool isLeft = false; // to others
        bool isHeld = false;
        bool isDown = false;
        bool wasPressed = false; // and not released since, as far as our windows were told
        xcb_timestamp_t releasedAt = 0;
    };

    // The server compares all modifiers, so the keys are taken once more for each state of Caps Lock and Num Lock.
    std::array<quint16, 4> withLocks(const Chord& chord) const
    {
        const auto with = [&](int locks) { return quint16(chord.modifiers | locks); };
        return {with(0), with(XCB_MOD_MASK_LOCK), with(m_numLock), with(XCB_MOD_MASK_LOCK | m_numLock)};
    }

    void grab(HotKey& hotKey)
    {
        if (!hotKey.code || hotKey.isLeft)
            return;
        QList<xcb_void_cookie_t> attempts; // all sent before the first answer: one round trip
        for (const quint16 modifiers : withLocks(hotKey.chord)) {
            attempts.append(xcb_grab_key_checked(m_windows, true, m_connection.root(), modifiers, *hotKey.code,
                XCB_GRAB_MODE_ASYNC, XCB_GRAB_MODE_ASYNC));
        }
        hotKey.isHeld = true;
        for (const xcb_void_cookie_t attempt : attempts) {
            if (const X11::Owned<xcb_generic_error_t> refusal{xcb_request_check(m_windows, attempt)})
                hotKey.isHeld = false;
        }
        if (!hotKey.isHeld)
            release(hotKey);
        if (hotKey.keys == launcherKeys)
            areLauncherKeysTaken = !hotKey.isHeld;
    }

    void release(HotKey& hotKey)
    {
        for (const quint16 modifiers : withLocks(hotKey.chord)) // what others hold stays theirs
            xcb_ungrab_key(m_windows, hotKey.code.value(), m_connection.root(), modifiers);
        xcb_flush(m_windows);
        hotKey.isHeld = false;
    }

    void grabMissing()
    {
        for (HotKey& hotKey : m_hotKeys) {
            if (!hotKey.isHeld)
                grab(hotKey);
        }
    }

    void handleEvents()
    {
        while (const X11::Owned<xcb_generic_event_t> event{xcb_poll_for_event(m_connection)}) {
            if ((event->response_type & 0x7F) == m_keyboardEvent)
                followKeyboard();
        }
        if (xcb_connection_has_error(m_connection))
            m_notifier.setEnabled(false);
    }

    // Answers whether our windows shall not get it: a hot key that is held writes nothing.
    bool handle(const xcb_key_press_event_t& event, bool isPress)
    {
        const auto modifiers = event.state & withoutMouseButtons & ~(XCB_MOD_MASK_LOCK | m_numLock);
        for (HotKey& hotKey : m_hotKeys) {
            if (!hotKey.isHeld || hotKey.code != event.detail)
                continue;
            // One that went down elsewhere is a hot key, too: a Wayland desktop may have handed it over itself.
            const bool wasPressed = std::exchange(hotKey.wasPressed, isPress);
            if (!isPress) {
                hotKey.isDown |= !wasPressed;
                hotKey.releasedAt = event.time;
            } else if (hotKey.releasedAt != event.time) { // else it repeats itself
                hotKey.isDown = event.event == m_connection.root() && hotKey.chord.modifiers == modifiers;
                if (hotKey.isDown)
                    QMetaObject::invokeMethod(&m_notifier, hotKey.pressed, Qt::QueuedConnection);
            } else if (hotKey.isDown) {
                return true;
            }
        }
        return false;
    }

    // Another layout may have the symbols on other keys. Only those that moved are let go of: the server also tells of
    // a change whenever another keyboard is used, at its first key, and a hot key would be missed just then.
    void followKeyboard()
    {
        try {
            m_keyboard.emplace(X11::Keyboard(m_connection));
        } catch (const Error<DesktopError>&) {
            return; // the server has gone
        }
        const quint16 numLock = m_keyboard->numLock();
        QList<HotKey*> moved; // the others stay refused: KDE lets go of its keys for a moment, too
        for (HotKey& hotKey : m_hotKeys) {
            const auto code = m_keyboard->key(hotKey.chord.key);
            if (code == hotKey.code && numLock == m_numLock)
                continue;
            if (hotKey.isHeld)
                release(hotKey);
            hotKey.code = code;
            moved.append(&hotKey);
        }
        m_numLock = numLock;
        for (HotKey* const hotKey : moved) // only now, as two of them may have swapped keys
            grab(*hotKey);
    }

    xcb_connection_t* const m_windows; // Qt's
    X11::Connection m_connection;
    QSocketNotifier m_notifier;
    const quint8 m_keyboardEvent;
    std::optional<X11::Keyboard> m_keyboard; // as last announced
    quint16 m_numLock;
    QList<HotKey> m_hotKeys;
};

QString describe(const Error<HotKeyError>& error)
{
    const QString keys = std::get<QString>(error.details.front().value);
    if (error.kind == HotKeyError::noSuchKey)
        return u"This keyboard has no key for %1."_s.arg(desktopKeys(keys));
    return u"%1 belongs to another program."_s.arg(desktopKeys(keys));
}

GlobalHotKeys::GlobalHotKeys() : m_grabs(std::make_unique<Grabs>()) { }

GlobalHotKeys::~GlobalHotKeys() = default;

void GlobalHotKeys::add(const QString& keys, const std::function<void()>& pressed) { m_grabs->add(keys, pressed); }

void GlobalHotKeys::leaveToOthers(const QSet<QString>& keys) { m_grabs->leaveToOthers(keys); }

bool GlobalHotKeys::isAltSpaceTaken() { return areLauncherKeysTaken; }

void GlobalHotKeys::tryRefusedAgain() { m_grabs->tryRefusedAgain(); }

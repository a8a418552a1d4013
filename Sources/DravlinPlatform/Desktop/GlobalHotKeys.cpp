#include "Desktop/GlobalHotKeys.h"

#include "X11/Keyboard.h"

#include <QSocketNotifier>

#include <algorithm>

using namespace Qt::StringLiterals;

namespace {

constexpr quint16 withoutMouseButtons = 0xFF;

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

}

class GlobalHotKeys::Grabs {
public:
    Grabs() : m_notifier(xcb_get_file_descriptor(m_connection), QSocketNotifier::Read)
    {
        QObject::connect(&m_notifier, &QSocketNotifier::activated, [this] { handleEvents(); });
    }

    void add(const QString& keys, const std::function<void()>& pressed)
    {
        const Chord wanted = chord(keys);
        HotKey hotKey{wanted, 0, 0, pressed};
        if (!grab(hotKey))
            throw Error(hotKey.code == 0 ? HotKeyError::noSuchKey : HotKeyError::heldByAnotherProgram, {keys});
        m_hotKeys.append(hotKey);
        handleEvents(); // those that came with the answers
    }

private:
    struct HotKey {
        Chord chord;
        quint8 code;
        xcb_timestamp_t releasedAt;
        std::function<void()> pressed;
    };

    // The server compares all modifiers, so the keys are taken once more for each state of Caps Lock and Num Lock.
    bool grab(HotKey& hotKey)
    {
        try {
            const X11::Keyboard keyboard(m_connection);
            m_numLock = keyboard.numLock();
            hotKey.code = keyboard.key(hotKey.chord.key);
        } catch (const Error<DesktopError>&) {
            return false;
        }
        QList<quint16> taken;
        for (const int locks : {0, int(XCB_MOD_MASK_LOCK), int(m_numLock), XCB_MOD_MASK_LOCK | m_numLock}) {
            const auto modifiers = quint16(hotKey.chord.modifiers | locks);
            const X11::Owned<xcb_generic_error_t> refusal(xcb_request_check(m_connection,
                xcb_grab_key_checked(m_connection, false, m_connection.root(), modifiers, hotKey.code,
                    XCB_GRAB_MODE_ASYNC, XCB_GRAB_MODE_ASYNC)));
            if (refusal) {
                for (const quint16 held : taken)
                    xcb_ungrab_key(m_connection, hotKey.code, m_connection.root(), held);
                xcb_flush(m_connection);
                return false;
            }
            taken.append(modifiers);
        }
        return true;
    }

    void handleEvents()
    {
        while (const X11::Owned<xcb_generic_event_t> event{xcb_poll_for_event(m_connection)}) {
            const auto type = event->response_type & 0x7F;
            if (type == XCB_KEY_PRESS || type == XCB_KEY_RELEASE)
                handle(reinterpret_cast<const xcb_key_press_event_t&>(*event), type == XCB_KEY_PRESS);
            else if (type == XCB_MAPPING_NOTIFY)
                followKeyboard();
        }
        if (xcb_connection_has_error(m_connection))
            m_notifier.setEnabled(false);
    }

    void handle(const xcb_key_press_event_t& event, bool isPress)
    {
        const auto modifiers = event.state & withoutMouseButtons & ~(XCB_MOD_MASK_LOCK | m_numLock);
        for (HotKey& hotKey : m_hotKeys) {
            if (hotKey.code != event.detail)
                continue;
            if (!isPress)
                hotKey.releasedAt = event.time;
            else if (hotKey.chord.modifiers == modifiers && hotKey.releasedAt != event.time) // else it repeats itself
                hotKey.pressed();
        }
    }

    bool haveKeysMoved()
    {
        try {
            const X11::Keyboard keyboard(m_connection);
            const auto hasMoved = [&](const HotKey& hotKey) { return keyboard.key(hotKey.chord.key) != hotKey.code; };
            return keyboard.numLock() != m_numLock || std::ranges::any_of(m_hotKeys, hasMoved);
        } catch (const Error<DesktopError>&) {
            return true;
        }
    }

    // Another layout may have the symbols on other keys. But the server also tells of a change whenever another
    // keyboard is used, at its first key, and a hot key that is let go of just then would be missed.
    void followKeyboard()
    {
        if (!haveKeysMoved())
            return;
        xcb_ungrab_key(m_connection, XCB_GRAB_ANY, m_connection.root(), XCB_MOD_MASK_ANY);
        for (HotKey& hotKey : m_hotKeys)
            grab(hotKey);
    }

    X11::Connection m_connection;
    QSocketNotifier m_notifier;
    QList<HotKey> m_hotKeys;
    quint16 m_numLock = 0;
};

QString describe(const Error<HotKeyError>& error)
{
    const QString keys = std::get<QString>(error.details.front().value);
    return error.kind == HotKeyError::noSuchKey ? u"This keyboard has no key for %1."_s.arg(keys)
                                                : u"%1 belongs to another program."_s.arg(keys);
}

GlobalHotKeys::GlobalHotKeys() : m_grabs(std::make_unique<Grabs>()) { }

GlobalHotKeys::~GlobalHotKeys() = default;

void GlobalHotKeys::add(const QString& keys, const std::function<void()>& pressed) { m_grabs->add(keys, pressed); }

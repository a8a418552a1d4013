#include "Look/Repeats.h"

#include "Background/Background.h"
#include "Desktop/Pointer.h"

#include <QApplication>
#include <QDeadlineTimer>
#include <QMouseEvent>
#include <QStyleHints>
#include <QTextEdit>
#include <QWindow>

namespace {

constexpr int stray = 20; // how far a hand moves between two clicks, in pixels

// For keys, too.
std::chrono::milliseconds doubleClickInterval()
{
    return std::chrono::milliseconds(QGuiApplication::styleHints()->mouseDoubleClickInterval());
}

bool isModifier(const QKeyEvent& key)
{
    return (key.key() >= Qt::Key_Shift && key.key() <= Qt::Key_ScrollLock) || key.key() == Qt::Key_AltGr;
}

bool isReturn(const QKeyEvent& key) { return key.key() == Qt::Key_Return || key.key() == Qt::Key_Enter; }

// Nobody says yes again and again, or closes one window after another, by holding a key.
bool actsWhileHeld(const QKeyEvent& key)
{
    const auto* const text = qobject_cast<const QTextEdit*>(QApplication::focusWidget());
    const bool beginsLines = text && !text->isReadOnly() && !key.modifiers().testFlag(Qt::ControlModifier);
    return isReturn(key) ? beginsLines : key.key() != Qt::Key_Escape;
}

// All keys and clicks of our windows come by here.
class Repeats : public QObject {
public:
    void drop()
    {
        if (std::exchange(m_hasLedElsewhere, true) || m_doubleClickEnd.hasExpired())
            return;
        // A second click may hit another program, or have the keyboard brought back to the launcher.
        m_dropping = Background::run(
            this, Background::Kind::longWait, Pointer::droppingOfSecondClick(doubleClickInterval(), stray));
    }

    void allow()
    {
        m_lastKey = m_lastRelease = {};
        m_doubleClickEnd = {};
        m_dropping.cancel();
    }

    bool eventFilter(QObject* watched, QEvent* event) override
    {
        const auto* const window = qobject_cast<const QWindow*>(watched);
        if (!window) {
            // Some input methods, such as Korean ones, take each key and hand it back to the field itself.
            return event->type() == QEvent::KeyPress && !event->spontaneous()
                && watched == QGuiApplication::focusObject() && isDropped(*static_cast<const QKeyEvent*>(event));
        }
        switch (event->type()) {
        case QEvent::Show:
        case QEvent::Hide:
            if (window->type() != Qt::ToolTip && window->type() != Qt::Popup)
                drop();
            return false;
        case QEvent::KeyPress:
            return isDropped(*static_cast<const QKeyEvent*>(event));
        case QEvent::KeyRelease:
            release(Key::of(*static_cast<const QKeyEvent*>(event)));
            return false;
        case QEvent::MouseButtonPress:
            m_isClickDropped = isDropped(*static_cast<const QMouseEvent*>(event));
            return m_isClickDropped;
        case QEvent::MouseButtonDblClick: // comes after its press
            return m_isClickDropped;
        case QEvent::MouseButtonRelease:
            m_doubleClickEnd.setRemainingTime(doubleClickInterval());
            return m_isClickDropped;
        default:
            return false;
        }
    }

private:
    struct Key {
        quint32 code = 0; // of none, and of what we send ourselves
        quint32 time = 0; // in milliseconds

        static Key of(const QKeyEvent& event)
        {
            // What a program sends, or an input method hands back, may not say when. X11 reads the same clock.
            const auto now = std::chrono::steady_clock::now().time_since_epoch();
            const auto time = event.timestamp() ? event.timestamp() : quint64(now / std::chrono::milliseconds(1));
            return {event.nativeScanCode(), quint32(time)};
        }
        bool operator==(const Key&) const = default;
        bool isFollowedBy(const Key& next, std::chrono::milliseconds interval) const
        {
            return code != 0 && next.code == code && next.time - time <= interval.count();
        }
    };

    // A key that a program presses for a moment can come behind its own release, where an input method looks at both.
    // That release ends nothing.
    void release(const Key& key)
    {
        if (key.code != m_down)
            return;
        m_down = 0;
        m_lastRelease = key;
    }

    bool isDropped(const QKeyEvent& event)
    {
        const Key key = Key::of(event);
        if (isModifier(event) || key == m_lastKey) // the same press again, which had to wait for a slow paste
            return false;
        m_down = key.code;
        const Key lastRelease = std::exchange(m_lastRelease, {});
        // X11 repeats a key as a release and a press of the same moment, which Qt overlooks when the two don't arrive
        // together.
        if (event.isAutoRepeat() || lastRelease.isFollowedBy(key, std::chrono::milliseconds(1))) {
            m_lastKey.time = key.time;
            return key.code != m_lastKey.code || m_hasLedElsewhere || !actsWhileHeld(event);
        }
        const bool isSecond = m_lastKey.isFollowedBy(key, doubleClickInterval())
            && (isReturn(event) || event.key() == Qt::Key_Space); // the others answer nothing
        m_lastKey = key;
        m_doubleClickEnd = {}; // a click behind it begins anew
        return m_hasLedElsewhere &= isSecond;
    }

    bool isDropped(const QMouseEvent& press)
    {
        const QPoint place = press.globalPosition().toPoint();
        const bool isSecond = !m_doubleClickEnd.hasExpired() && (place - m_lastPlace).manhattanLength() <= stray;
        m_lastPlace = place;
        return m_hasLedElsewhere &= isSecond;
    }

    bool m_hasLedElsewhere = false; // the last key or click
    Key m_lastKey; // but for modifiers
    quint32 m_down = 0; // the code of the key that went down last
    Key m_lastRelease; // of that key
    QPoint m_lastPlace; // of a click
    QDeadlineTimer m_doubleClickEnd;
    bool m_isClickDropped = false;
    Background::Task m_dropping;
};

Repeats& repeats()
{
    static Repeats& repeats = *new Repeats; // outlasts the application, whose windows still hide as it ends
    return repeats;
}

void watchAllWindows() { QCoreApplication::instance()->installEventFilter(&repeats()); }
Q_COREAPP_STARTUP_FUNCTION(watchAllWindows)

}

void dropRepeats() { repeats().drop(); }

void allowRepeats() { repeats().allow(); }

#include "Look/Repeats.h"

#include "Background/Background.h"
#include "Desktop/Pointer.h"

#include <QDeadlineTimer>
#include <QGuiApplication>
#include <QMouseEvent>
#include <QStyleHints>
#include <QWindow>

namespace {

constexpr int stray = 20; // how far a hand moves between two clicks, in pixels

std::chrono::milliseconds doubleClickInterval()
{
    return std::chrono::milliseconds(QGuiApplication::styleHints()->mouseDoubleClickInterval());
}

// All clicks on our windows come by here.
class Repeats : public QObject {
public:
    void drop()
    {
        if (m_doubleClickEnd.hasExpired() || std::exchange(m_hasLedElsewhere, true))
            return;
        // It may hit another program, or have the keyboard brought back to the launcher.
        m_dropping =
            Background::run(this, Background::Kind::longWait, [interval = doubleClickInterval()](std::stop_token stop) {
                Pointer::dropSecondClick(interval, stray, stop);
            });
    }

    bool eventFilter(QObject* watched, QEvent* event) override
    {
        const auto* const window = qobject_cast<const QWindow*>(watched);
        if (!window)
            return false;
        switch (event->type()) {
        case QEvent::Show:
        case QEvent::Hide:
            if (window->type() != Qt::ToolTip && window->type() != Qt::Popup)
                drop();
            return false;
        case QEvent::MouseButtonPress:
            press(static_cast<const QMouseEvent*>(event)->globalPosition().toPoint());
            return m_isDropped;
        case QEvent::MouseButtonDblClick: // comes after its press
            return m_isDropped;
        case QEvent::MouseButtonRelease:
            m_doubleClickEnd.setRemainingTime(doubleClickInterval());
            return m_isDropped;
        default:
            return false;
        }
    }

private:
    void press(QPoint place)
    {
        const bool isSecond = !m_doubleClickEnd.hasExpired() && (place - m_place).manhattanLength() <= stray;
        m_isDropped = isSecond && m_hasLedElsewhere;
        m_hasLedElsewhere = m_isDropped;
        m_place = place;
    }

    // Of the last click:
    QPoint m_place;
    QDeadlineTimer m_doubleClickEnd;
    bool m_hasLedElsewhere = false;
    bool m_isDropped = false;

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

#include "Shell/AltKey.h"

#include "Look/Keyboard.h"

#include <QGuiApplication>
#include <QKeyEvent>
#include <QWindow>

static constexpr std::chrono::milliseconds longestGap{300}; // between two starts of a held key, but for the first two

AltKey::AltKey(std::function<void()> pressed) : m_pressed(std::move(pressed))
{
    qGuiApp->installEventFilter(this);
    connect(qGuiApp, &QGuiApplication::focusWindowChanged, this, [this] { m_missing = 0; });
}

bool AltKey::hasStarted()
{
    const bool isSeen = Keyboard::now().isOurs;
    if (!isSeen || (m_missing == start && m_change.hasExpired(1'000)))
        m_missing = 0; // Alt was for something else, such as Alt+F4, and Dravlin is started by hand
    if (hasCome(start))
        return true;
    const bool isLate = !m_lateStarts.hasExpired();
    if (isLate || isSeen) // as a new press would have been
        m_lateStarts.setRemainingTime(longestGap);
    return isLate;
}

bool AltKey::hasCome(Part part)
{
    const int missing = std::exchange(m_missing, m_missing & ~part);
    if (missing == part)
        m_pressed();
    return missing != 0;
}

bool AltKey::eventFilter(QObject*, QEvent* event)
{
    const auto isAlt = [event](QEvent::Type change) {
        return event->type() == change && static_cast<const QKeyEvent*>(event)->key() == Qt::Key_Alt;
    };
    if (event->type() == QEvent::KeyPress)
        m_missing = 0;
    if (isAlt(QEvent::KeyPress)) {
        m_missing = start | release;
        m_change.start();
        m_lateStarts = {}; // those were of the press before
    }
    if (isAlt(QEvent::KeyRelease)) {
        if (m_missing == release && m_change.hasExpired(longestGap.count()))
            m_lateStarts.setRemainingTime(longestGap);
        hasCome(release);
        m_change.start();
    }
    return false;
}

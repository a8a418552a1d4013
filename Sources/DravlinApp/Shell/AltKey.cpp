#include "Shell/AltKey.h"

#include "Look/Keyboard.h"

#include <QCoreApplication>
#include <QKeyEvent>

using namespace std::chrono_literals;

namespace {

constexpr auto longestGap = 300ms; // between two starts of a held key; before the first repeat it is longer

}

AltKey::AltKey() { QCoreApplication::instance()->installEventFilter(this); }

bool AltKey::onceUp(const std::function<void()>& act)
{
    if (m_isDown) {
        m_isHeld = m_act != nullptr;
        m_act = act;
        return true;
    }
    if (!std::exchange(m_onlyStart, {}).hasExpired()) {
        m_lastStarts = {}; // those were of the press before
        act();
        return true;
    }
    const bool isLate = !m_lastStarts.hasExpired();
    if (isLate || Keyboard::now().isOurs) // which would have seen a new press
        m_lastStarts.setRemainingTime(longestGap);
    return isLate;
}

bool AltKey::eventFilter(QObject*, QEvent* event)
{
    const auto isAlt = [event] { return static_cast<const QKeyEvent*>(event)->key() == Qt::Key_Alt; };
    if (event->type() == QEvent::FocusOut) {
        m_isDown = false;
        m_act = {};
        m_onlyStart = {};
    } else if (event->type() == QEvent::KeyPress) {
        m_isDown = isAlt();
        m_onlyStart = {};
        m_firstRepeat.setRemainingTime(longestGap);
    } else if (event->type() == QEvent::KeyRelease && isAlt()) {
        if (const auto act = std::exchange(m_act, {})) {
            if (std::exchange(m_isHeld, false) || m_firstRepeat.hasExpired())
                m_lastStarts.setRemainingTime(longestGap);
            m_isDown = false;
            act();
        } else if (std::exchange(m_isDown, false)) {
            m_onlyStart.setRemainingTime(1s);
        }
    }
    return false;
}

#pragma once

#include <QDeadlineTimer>
#include <QObject>

#include <functional>

// A key of the desktop such as Alt+Space may start Dravlin in place of reaching it, and while it is held, again and
// again. But when one of our windows has the keyboard, that sees Alt go down and up, once for each press.
class AltKey : public QObject {
public:
    AltKey();

    // For such a start: does this once for each press, when Alt has gone up. False where our windows saw none.
    bool onceUp(const std::function<void()>& act);

protected:
    bool eventFilter(QObject* watched, QEvent* event) override;

private:
    bool m_isDown = false; // and no other key since
    bool m_isHeld = false;
    std::function<void()> m_act;
    QDeadlineTimer m_firstRepeat; // comes no sooner
    // On a busy computer, starts come late: the only one of a press, and the last ones of a held key.
    QDeadlineTimer m_onlyStart, m_lastStarts;
};

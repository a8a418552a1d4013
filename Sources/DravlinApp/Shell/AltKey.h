#pragma once

#include <QDeadlineTimer>
#include <QElapsedTimer>
#include <QObject>

#include <functional>

// A key of the desktop such as Alt+Space may start Dravlin in place of reaching it, and while it is held, again and
// again. But when one of our windows has the keyboard, that sees Alt go down and up, once for each press.
class AltKey : public QObject {
public:
    explicit AltKey(std::function<void()> pressed); // for each press that our windows see, once Alt is up

    // For such a start: whether it belongs to a press that our windows have seen.
    bool hasStarted();

protected:
    bool eventFilter(QObject* watched, QEvent* event) override;

private:
    enum Part { start = 1, release = 2 }; // come in either order
    bool hasCome(Part part);

    const std::function<void()> m_pressed;
    int m_missing = 0; // parts of the press that our windows see
    QElapsedTimer m_change; // of Alt, down or up
    QDeadlineTimer m_lateStarts; // of a key that was held
};

#include "Look/Fingers.h"

#include "Look/Repeats.h"

#include <QAbstractItemView>
#include <QApplication>
#include <QContextMenuEvent>
#include <QDeadlineTimer>
#include <QHelpEvent>
#include <QPointer>
#include <QScrollBar>
#include <QScroller>
#include <QStyleHints>
#include <QTimer>
#include <QTouchEvent>
#include <QWindow>

namespace {

QWidget* widgetAt(const QWindow& window, QPoint place)
{
    for (QWidget* const widget : QApplication::allWidgets()) { // a form gives what is below it windows of its own
        if (widget->windowHandle() == &window) {
            QWidget* const child = widget->childAt(place);
            return child ? child : widget;
        }
    }
    return nullptr;
}

// The nearest area around the widget that has more to show in that direction.
QAbstractScrollArea* areaToScroll(QWidget* widget, Qt::Orientation direction)
{
    const auto* const slider = qobject_cast<const QAbstractSlider*>(widget);
    if (slider && slider->orientation() == direction)
        return nullptr;
    for (; widget; widget = widget->parentWidget()) {
        auto* const area = qobject_cast<QAbstractScrollArea*>(widget);
        const QScrollBar* const bar = !area ? nullptr
            : direction == Qt::Vertical     ? area->verticalScrollBar()
                                            : area->horizontalScrollBar();
        if (bar && bar->minimum() < bar->maximum())
            return area;
    }
    return nullptr;
}

void focusByClick(QWidget* widget)
{
    while (!widget->isWindow() && !(widget->focusPolicy() & Qt::ClickFocus))
        widget = widget->parentWidget();
    if (widget->focusPolicy() & Qt::ClickFocus)
        widget->setFocus(Qt::MouseFocusReason);
}

QScroller& scrollerOf(QAbstractScrollArea& area)
{
    if (auto* const rows = qobject_cast<QAbstractItemView*>(&area))
        rows->setVerticalScrollMode(QAbstractItemView::ScrollPerPixel); // else each pixel would be a row
    QScroller& scroller = *QScroller::scroller(&area);
    QScrollerProperties properties = scroller.scrollerProperties();
    properties.setScrollMetric(QScrollerProperties::DragStartDistance, 0); // the finger has moved far enough
    for (const auto policy :
        {QScrollerProperties::HorizontalOvershootPolicy, QScrollerProperties::VerticalOvershootPolicy})
        properties.setScrollMetric(policy, QScrollerProperties::OvershootAlwaysOff);
    scroller.setScrollerProperties(properties);
    return scroller;
}

// A menu takes a click where the last one was for the one that opened it, unless the pointer has moved often since.
void letMenuAnswer(QWindow& menu, QPointF place)
{
    allowRepeats();
    QMouseEvent move(
        QEvent::MouseMove, place, menu.mapToGlobal(place), Qt::NoButton, Qt::NoButton, Qt::KeyboardModifiers());
    for (int motion = 0; motion < 10; ++motion)
        QCoreApplication::sendEvent(&menu, &move);
}

// All touches of our windows come by here. Qt would press the mouse as soon as a finger comes down, and by then nobody
// knows what it is going to do.
class Finger : public QObject {
public:
    explicit Finger(QObject* application) : QObject(application)
    {
        m_hold.setSingleShot(true);
        m_hold.callOnTimeout(this, &Finger::hold);
    }

    bool eventFilter(QObject* watched, QEvent* event) override
    {
        switch (event->type()) {
        case QEvent::TouchBegin:
        case QEvent::TouchUpdate:
        case QEvent::TouchEnd:
        case QEvent::TouchCancel:
            return watched->isWindowType()
                && follow(static_cast<QWindow&>(*watched), *static_cast<QTouchEvent*>(event));
        case QEvent::KeyPress:
        case QEvent::MouseButtonPress:
        case QEvent::Wheel:
            stopScrolling(); // which would go on below the next thing that the user does
            return false;
        default:
            return false;
        }
    }

private:
    enum class Deed { undecided, scrolling, pressing, done };

    bool follow(QWindow& window, const QTouchEvent& event)
    {
        if (event.type() == QEvent::TouchBegin) {
            m_window = nullptr;
            if (event.device()->type() != QInputDevice::DeviceType::TouchScreen)
                return false; // a touchpad moves the pointer
            const QEventPoint& point = event.points().first();
            if (QApplication::activePopupWidget()) {
                letMenuAnswer(window, point.position());
                return false; // there a finger does all that it needs to as a mouse
            }
            m_window = &window;
            comeDown(point);
            return true;
        }
        if (m_window != &window) // a menu that it has opened; no hand is still, and would choose an entry there
            return m_window && m_deed == Deed::done;
        const auto& points = event.points();
        const auto point = std::ranges::find(points, m_id, &QEventPoint::id); // others are there, too
        if (event.type() == QEvent::TouchCancel)
            cancel();
        else if (point != points.end() && point->state() == QEventPoint::Released)
            goUp(*point);
        else if (point != points.end())
            move(*point);
        if (event.type() != QEvent::TouchUpdate)
            m_window = nullptr;
        return true;
    }

    void comeDown(const QEventPoint& point)
    {
        m_id = point.id();
        m_start = point.position();
        m_startTime = qint64(point.timestamp());
        const bool hasStopped = stopScrolling();
        m_deed = Deed::undecided;
        m_isTap = !hasStopped;
        m_hold.start(QGuiApplication::styleHints()->mousePressAndHoldInterval());
    }

    void move(const QEventPoint& point)
    {
        const QPointF way = point.position() - m_start;
        if (m_deed == Deed::undecided && way.manhattanLength() >= QApplication::startDragDistance()) {
            m_hold.stop();
            const auto direction = std::abs(way.x()) > std::abs(way.y()) ? Qt::Horizontal : Qt::Vertical;
            if (auto* const area = areaToScroll(widgetAt(*m_window, m_start.toPoint()), direction)) {
                m_deed = Deed::scrolling;
                m_scroller = &scrollerOf(*area);
                m_scroller->handleInput(QScroller::InputPress, m_start, m_startTime);
            } else {
                m_deed = Deed::pressing;
                send(QEvent::MouseButtonPress, m_start);
            }
        }
        if (m_deed == Deed::scrolling && m_scroller)
            m_scroller->handleInput(QScroller::InputMove, point.position(), qint64(point.timestamp()));
        else if (m_deed == Deed::pressing)
            send(QEvent::MouseMove, point.position());
    }

    void goUp(const QEventPoint& point)
    {
        m_hold.stop();
        if (m_deed == Deed::scrolling && m_scroller) {
            m_scroller->handleInput(QScroller::InputRelease, point.position(), qint64(point.timestamp()));
        } else if (m_deed == Deed::pressing) {
            send(QEvent::MouseButtonRelease, point.position());
        } else if (m_deed == Deed::undecided && m_isTap) {
            send(QEvent::MouseButtonPress, m_start);
            const bool isSecond = !m_doubleTapEnd.hasExpired()
                && (m_start - m_lastTap).manhattanLength() < QGuiApplication::styleHints()->touchDoubleTapDistance();
            if (isSecond)
                send(QEvent::MouseButtonDblClick, m_start);
            m_doubleTapEnd.setRemainingTime(isSecond ? 0 : QApplication::doubleClickInterval());
            m_lastTap = m_start;
            send(QEvent::MouseButtonRelease, m_start);
        }
        m_deed = Deed::done;
    }

    void cancel()
    {
        m_hold.stop();
        stopScrolling();
        if (m_deed == Deed::pressing)
            send(QEvent::MouseButtonRelease, {-1, -1}); // beside everything that it could press
        m_deed = Deed::done;
    }

    void hold()
    {
        const QPointer<QWidget> widget = m_window ? widgetAt(*m_window, m_start.toPoint()) : nullptr;
        if (!widget || !widget->isVisible() || m_deed != Deed::undecided)
            return;
        const QPoint global = m_window->mapToGlobal(m_start).toPoint();
        const QPoint place = widget->mapFromGlobal(global);
        m_deed = Deed::done;
        // Menus act on what is selected and has the keyboard, as after the press of a right click.
        focusByClick(widget);
        QMouseEvent press(QEvent::MouseButtonPress, place, global, Qt::RightButton, Qt::RightButton,
            QGuiApplication::keyboardModifiers());
        QCoreApplication::sendEvent(widget, &press);
        QContextMenuEvent menu(QContextMenuEvent::Mouse, place, global);
        if (!widget || (QCoreApplication::sendEvent(widget, &menu) && menu.isAccepted()))
            return;
        QHelpEvent help(QEvent::ToolTip, place, global);
        if (!widget || (QCoreApplication::sendEvent(widget, &help) && help.isAccepted()))
            return;
        m_deed = Deed::pressing;
        send(QEvent::MouseButtonPress, m_start);
    }

    bool stopScrolling()
    {
        const bool isScrolling = m_scroller && m_scroller->state() != QScroller::Inactive;
        if (isScrolling)
            m_scroller->stop();
        return isScrolling;
    }

    void send(QEvent::Type type, QPointF place)
    {
        if (!m_window)
            return; // what it pressed has closed it
        const bool isDown = type != QEvent::MouseButtonRelease;
        QMouseEvent event(type, place, place, m_window->mapToGlobal(place),
            type == QEvent::MouseMove ? Qt::NoButton : Qt::LeftButton, isDown ? Qt::LeftButton : Qt::NoButton,
            QGuiApplication::keyboardModifiers());
        QCoreApplication::sendEvent(m_window, &event);
    }

    QPointer<QWindow> m_window; // that it came down on
    int m_id = -1;
    QPointF m_start;
    qint64 m_startTime = 0;
    Deed m_deed = Deed::done;
    bool m_isTap = false; // unless it moves: it hasn't stopped what went on scrolling
    QTimer m_hold;
    QPointer<QScroller> m_scroller; // the last one, which may go on by itself
    QPointF m_lastTap;
    QDeadlineTimer m_doubleTapEnd;
};

}

void followFingers(QApplication& application) { application.installEventFilter(new Finger(&application)); }

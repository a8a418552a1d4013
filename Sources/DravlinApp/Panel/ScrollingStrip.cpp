#include "Panel/ScrollingStrip.h"

#include "Look/Repeats.h"
#include "Look/Style/Palette.h"
#include "Look/Style/Symbols.h"

#include <QAbstractButton>
#include <QApplication>
#include <QPainter>
#include <QScrollBar>
#include <QWheelEvent>

using namespace Qt::StringLiterals;

namespace {

constexpr int arrowWidth = 52;

// Lies over the end of the strip, which fades away below it.
class Arrow : public QAbstractButton {
public:
    Arrow(Qt::Edge end, QWidget* strip) : QAbstractButton(strip), m_isLeft(end == Qt::LeftEdge)
    {
        setAccessibleName(m_isLeft ? u"Scroll left"_s : u"Scroll right"_s);
        setFocusPolicy(Qt::NoFocus); // the strip follows the focus
    }

protected:
    void paintEvent(QPaintEvent*) override
    {
        constexpr int side = 16;
        constexpr int margin = 12;
        QColor surface = palette().color(ColorRole::surface);
        QLinearGradient fading(m_isLeft ? 0 : width(), 0, m_isLeft ? width() : 0, 0);
        fading.setColorAt(0.55, surface);
        surface.setAlpha(0);
        fading.setColorAt(1, surface);

        QPainter painter(this);
        painter.fillRect(rect(), fading);
        painter.drawPixmap(m_isLeft ? margin : width() - margin - side, (height() - side) / 2,
            Symbols::pixmap(m_isLeft ? u"chevron.left"_s : u"chevron.right"_s, side,
                palette().color(underMouse() ? ColorRole::text : ColorRole::secondText), devicePixelRatioF()));
    }

private:
    const bool m_isLeft;
};

}

ScrollingStrip::ScrollingStrip(QWidget* content) : m_back(addArrow(Qt::LeftEdge)), m_forth(addArrow(Qt::RightEdge))
{
    setWidget(content);
    setFrameShape(NoFrame);
    setFocusPolicy(Qt::NoFocus);
    setHorizontalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
    setVerticalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
    viewport()->setAutoFillBackground(false);
    content->setAutoFillBackground(false);
    setFixedHeight(content->sizeHint().height());

    connect(horizontalScrollBar(), &QScrollBar::valueChanged, this, &ScrollingStrip::showArrows);
    connect(horizontalScrollBar(), &QScrollBar::rangeChanged, this, &ScrollingStrip::showArrows);
    connect(qApp, &QApplication::focusChanged, content, [this, content](QWidget*, QWidget* focus) {
        if (content->isAncestorOf(focus))
            ensureWidgetVisible(focus, arrowWidth);
    });
}

QWidget* ScrollingStrip::addArrow(Qt::Edge end)
{
    auto* const arrow = new Arrow(end, this);
    connect(arrow, &QAbstractButton::clicked, this, [this, arrow, end] {
        const int page = width() - 2 * arrowWidth;
        horizontalScrollBar()->setValue(horizontalScrollBar()->value() + (end == Qt::LeftEdge ? -page : page));
        if (!arrow->isVisible())
            dropRepeats(); // a button has come below the pointer
    });
    return arrow;
}

void ScrollingStrip::showArrows()
{
    const QScrollBar& bar = *horizontalScrollBar();
    m_back->setGeometry(0, 0, arrowWidth, height());
    m_back->setVisible(bar.value() > bar.minimum());
    m_forth->setGeometry(width() - arrowWidth, 0, arrowWidth, height());
    m_forth->setVisible(bar.value() < bar.maximum());
}

void ScrollingStrip::resizeEvent(QResizeEvent* event)
{
    QScrollArea::resizeEvent(event);
    showArrows();
}

void ScrollingStrip::wheelEvent(QWheelEvent* event) { QCoreApplication::sendEvent(horizontalScrollBar(), event); }

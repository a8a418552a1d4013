#include "Look/Spinner.h"

#include "Look/Style/Palette.h"

#include <QPainter>

Spinner::Spinner(const QString& name)
{
    setAccessibleName(name);
    connect(&m_frames, &QTimer::timeout, this, qOverload<>(&QWidget::update));
}

void Spinner::paint(QPainter& painter, const QRectF& square, const QColor& color)
{
    using namespace std::chrono;
    const auto time = duration_cast<milliseconds>(steady_clock::now().time_since_epoch()).count();
    constexpr int turn = 900; // milliseconds
    constexpr int sixteenthsInCircle = 360 * 16;
    const int start = -int(time % turn) * sixteenthsInCircle / turn;
    painter.setRenderHint(QPainter::Antialiasing);
    painter.setPen(QPen(color, square.width() / 9, Qt::SolidLine, Qt::RoundCap));
    const double inset = square.width() / 9;
    painter.drawArc(square.adjusted(inset, inset, -inset, -inset), start, sixteenthsInCircle * 3 / 4);
}

void Spinner::showEvent(QShowEvent* event)
{
    m_frames.start(frame);
    QWidget::showEvent(event);
}

void Spinner::hideEvent(QHideEvent* event)
{
    m_frames.stop();
    QWidget::hideEvent(event);
}

void Spinner::paintEvent(QPaintEvent*)
{
    const int side = std::min(28, height());
    QRectF square(0, 0, side, side);
    square.moveCenter(QRectF(rect()).center());
    QPainter painter(this);
    paint(painter, square, palette().color(ColorRole::secondText));
}

#include "Look/Surface.h"

#include <QPainter>
#include <QPainterPath>
#include <QWidget>

namespace {

constexpr int cornerRadius = 14;

}

void roundCorners(QWidget& window)
{
    window.setAttribute(Qt::WA_TranslucentBackground);
    // Without a compositor, what is translucent is black. The cut leaves the smoothed edge whole.
    QPainterPath outline;
    outline.addRoundedRect(window.rect(), cornerRadius - 2, cornerRadius - 2);
    window.setMask(outline.toFillPolygon().toPolygon());
}

void paintSurface(QWidget& window)
{
    QPainter painter(&window);
    painter.setRenderHint(QPainter::Antialiasing);
    painter.setPen(window.palette().color(QPalette::Light));
    painter.setBrush(window.palette().window());
    painter.drawRoundedRect(QRectF(window.rect()).adjusted(0.5, 0.5, -0.5, -0.5), cornerRadius, cornerRadius);
}

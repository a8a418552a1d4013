#include "Panel/Surface.h"

#include <QPainter>
#include <QWidget>

void paintSurface(QWidget& window)
{
    constexpr int cornerRadius = 14;
    QPainter painter(&window);
    painter.setRenderHint(QPainter::Antialiasing);
    painter.setPen(window.palette().color(QPalette::Light));
    painter.setBrush(window.palette().window());
    painter.drawRoundedRect(QRectF(window.rect()).adjusted(0.5, 0.5, -0.5, -0.5), cornerRadius, cornerRadius);
}

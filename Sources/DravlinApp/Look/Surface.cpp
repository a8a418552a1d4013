#include "Look/Surface.h"

#include "Desktop/DesktopAppearance.h"

#include <QPainter>
#include <QPainterPath>
#include <QWidget>

namespace {

constexpr int cornerRadius = 14;

}

void roundCorners(QWidget& window)
{
    if (DesktopAppearance::hasCompositor())
        return window.clearMask();
    QPainterPath outline;
    outline.addRoundedRect(window.rect(), cornerRadius, cornerRadius);
    window.setMask(outline.toFillPolygon().toPolygon());
}

void paintSurface(QWidget& window)
{
    QPainter painter(&window);
    if (!window.window()->mask().isEmpty()) // the cut is coarser than the edge, and what lay between would be black
        painter.fillRect(window.rect(), window.palette().light());
    painter.setRenderHint(QPainter::Antialiasing);
    painter.setPen(window.palette().color(QPalette::Light));
    painter.setBrush(window.palette().window());
    painter.drawRoundedRect(QRectF(window.rect()).adjusted(0.5, 0.5, -0.5, -0.5), cornerRadius, cornerRadius);
}

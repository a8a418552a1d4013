#include "Look/Style/Surface.h"

#include "Desktop/DesktopAppearance.h"
#include "Look/Style/Palette.h"
#include "System/CurrentDesktop.h"
#include "Wayland/WaylandDesktop.h"

#include <QPainter>
#include <QPainterPath>
#include <QWidget>

using namespace Qt::StringLiterals;

namespace {

constexpr int cornerRadius = 14;
constexpr char isBlended[] = "isBlended";

}

void roundCorners(QWidget& window)
{
    const bool hasCompositor = DesktopAppearance::hasCompositor();
    window.setProperty(isBlended, hasCompositor);
    // KDE's Wayland desktop gives it no shadow, and enlarged by a quarter or a half, it puts stripes into a cut window.
    if (hasCompositor && isWaylandDesktop() && isDesktop("KDE"_L1))
        return window.clearMask();
    // A compositor needs the cut for its shadow alone, and there it leaves the smoothed edge whole.
    const int radius = hasCompositor ? cornerRadius - 2 : cornerRadius;
    QPainterPath outline;
    outline.addRoundedRect(window.rect(), radius, radius);
    window.setMask(outline.toFillPolygon().toPolygon());
}

void paintSurface(QWidget& window)
{
    QPainter painter(&window);
    if (!window.window()->property(isBlended).toBool()) // what lies between the edge and the cut would be black
        painter.fillRect(window.rect(), window.palette().brush(ColorRole::edge));
    painter.setRenderHint(QPainter::Antialiasing);
    painter.setPen(window.palette().color(ColorRole::edge));
    painter.setBrush(window.palette().brush(ColorRole::surface));
    painter.drawRoundedRect(QRectF(window.rect()).adjusted(0.5, 0.5, -0.5, -0.5), cornerRadius, cornerRadius);
}

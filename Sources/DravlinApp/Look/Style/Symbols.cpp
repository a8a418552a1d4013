#include "Look/Style/Symbols.h"

#include <QHash>
#include <QIcon>
#include <QPainter>
#include <QStandardPaths>

#include <span>

using namespace Qt::StringLiterals;

namespace {

struct Symbol {
    QLatin1StringView name;
    QLatin1StringView icon; // of the Breeze theme
    QLatin1StringView folder = "actions"_L1;
};

// clang-format off
constexpr Symbol symbols[] = {
    {"accessibility"_L1, "user-identity"_L1},
    {"app"_L1, "window"_L1},
    {"arrow.clockwise"_L1, "view-refresh"_L1},
    {"arrow.down.circle"_L1, "download"_L1},
    {"arrow.triangle.2.circlepath"_L1, "update-none"_L1, "status"_L1},
    {"arrow.turn.down.left"_L1, "keyboard-enter"_L1, "devices"_L1},
    {"arrow.up.forward.app"_L1, "go-next"_L1},
    {"arrow.up.right.square"_L1, "go-next"_L1},
    {"arrow.uturn.backward"_L1, "edit-undo"_L1},
    {"bubble.left.and.bubble.right"_L1, "dialog-messages"_L1},
    {"calendar"_L1, "view-calendar"_L1},
    {"character.book.closed"_L1, "languages"_L1},
    {"chevron.down.circle"_L1, "go-down"_L1},
    {"chevron.left"_L1, "go-previous"_L1},
    {"chevron.right"_L1, "go-next"_L1},
    {"chevron.up"_L1, "go-up"_L1},
    {"circle.lefthalf.filled"_L1, "contrast"_L1},
    {"circle.lefthalf.striped.horizontal"_L1, "edit-opacity"_L1},
    {"clipboard"_L1, "edit-paste"_L1},
    {"clock"_L1, "clock"_L1},
    {"command"_L1, "input-keyboard"_L1, "devices"_L1},
    {"desktopcomputer"_L1, "user-desktop"_L1, "places"_L1},
    {"display.2"_L1, "virtual-desktops"_L1},
    {"display.trianglebadge.exclamationmark"_L1, "monitor"_L1, "devices"_L1},
    {"doc"_L1, "document-open"_L1},
    {"doc.on.clipboard"_L1, "edit-paste"_L1},
    {"doc.on.doc"_L1, "edit-copy"_L1},
    {"doc.text"_L1, "edit-paste"_L1},
    {"equal.circle"_L1, "sqrt"_L1},
    {"exclamationmark.bubble"_L1, "dialog-warning"_L1, "status"_L1},
    {"exclamationmark.shield"_L1, "security-medium"_L1, "status"_L1},
    {"face.smiling"_L1, "smiley"_L1},
    {"folder"_L1, "document-open-folder"_L1},
    {"folder.badge.gearshape"_L1, "folder-sync"_L1},
    {"folder.badge.plus"_L1, "folder-new"_L1},
    {"gearshape"_L1, "settings-configure"_L1},
    {"hammer"_L1, "tools"_L1},
    {"hand.raised"_L1, "hand"_L1},
    {"info.circle"_L1, "help-about"_L1},
    {"keyboard"_L1, "input-keyboard"_L1, "devices"_L1},
    {"link"_L1, "link"_L1},
    {"link.badge.plus"_L1, "insert-link"_L1},
    {"list.bullet"_L1, "view-list-details"_L1},
    {"lock.display"_L1, "system-lock-screen"_L1},
    {"lock.shield"_L1, "system-lock-screen"_L1},
    {"macwindow.on.rectangle"_L1, "window-duplicate"_L1},
    {"magnifyingglass"_L1, "edit-find"_L1},
    {"mic"_L1, "audio-input-microphone"_L1, "devices"_L1},
    {"moon.fill"_L1, "system-suspend"_L1},
    {"moon.zzz"_L1, "system-suspend"_L1},
    {"note.text"_L1, "view-pim-notes"_L1},
    {"note.text.badge.plus"_L1, "view-pim-notes"_L1},
    {"paintpalette"_L1, "fill-color"_L1},
    {"paintpalette.fill"_L1, "fill-color"_L1},
    {"person.crop.circle"_L1, "view-pim-contacts"_L1},
    {"photo"_L1, "photo"_L1},
    {"pin.fill"_L1, "window-pin"_L1},
    {"point.3.connected.trianglepath.dotted"_L1, "view-list-tree"_L1},
    {"power"_L1, "system-shutdown"_L1},
    {"puzzlepiece.extension"_L1, "plugins"_L1},
    {"questionmark.bubble"_L1, "dialog-question"_L1, "status"_L1},
    {"rectangle.3.group"_L1, "view-split-left-right"_L1},
    {"rectangle.badge.plus"_L1, "window-new"_L1},
    {"rectangle.compress.vertical"_L1, "format-line-spacing-normal"_L1},
    {"rectangle.expand.vertical"_L1, "format-line-spacing-triple"_L1},
    {"rectangle.on.rectangle"_L1, "window-duplicate"_L1},
    {"rectangle.on.rectangle.slash"_L1, "view-hidden"_L1},
    {"rectangle.split.3x1"_L1, "object-columns"_L1},
    {"return"_L1, "keyboard-enter"_L1, "devices"_L1},
    {"shield.slash"_L1, "object-unlocked"_L1},
    {"shippingbox"_L1, "package"_L1},
    {"shippingbox.and.arrow.backward"_L1, "package"_L1},
    {"sparkles"_L1, "tools-wizard"_L1},
    {"sparkles.rectangle.stack"_L1, "tools-wizard"_L1},
    {"speaker.slash"_L1, "audio-volume-muted"_L1, "status"_L1},
    {"speaker.wave.1"_L1, "audio-volume-low"_L1, "status"_L1},
    {"speaker.wave.3"_L1, "audio-volume-high"_L1, "status"_L1},
    {"square.and.arrow.down"_L1, "document-import"_L1},
    {"square.and.arrow.up"_L1, "document-export"_L1},
    {"square.and.pencil"_L1, "document-edit"_L1},
    {"square.grid.2x2"_L1, "view-list-icons"_L1},
    {"star"_L1, "favorite"_L1},
    {"star.fill"_L1, "favorites"_L1, "places"_L1},
    {"stop.circle"_L1, "process-stop"_L1},
    {"sun.max.fill"_L1, "brightness-high"_L1},
    {"tag"_L1, "tag"_L1},
    {"terminal"_L1, "dialog-scripts"_L1},
    {"text.badge.plus"_L1, "insert-text"_L1},
    {"text.quote"_L1, "format-text-blockquote"_L1},
    {"textformat"_L1, "font"_L1},
    {"xmark"_L1, "edit-delete-remove"_L1},
};
// clang-format on

// The theme has none for the places of a window on its display. Of a display of 12 by 12, these fill a part.
constexpr std::pair<QLatin1StringView, QRect> places[] = {
    {"rectangle.bottomhalf.inset.filled"_L1, {0, 6, 12, 6}},
    {"rectangle.center.inset.filled"_L1, {3, 3, 6, 6}},
    {"rectangle.centerthird.inset.filled"_L1, {4, 0, 4, 12}},
    {"rectangle.inset.filled"_L1, {0, 0, 12, 12}},
    {"rectangle.lefthalf.inset.filled"_L1, {0, 0, 6, 12}},
    {"rectangle.leftthird.inset.filled"_L1, {0, 0, 4, 12}},
    {"rectangle.lefttwothirds.inset.filled"_L1, {0, 0, 8, 12}},
    {"rectangle.righthalf.inset.filled"_L1, {6, 0, 6, 12}},
    {"rectangle.rightthird.inset.filled"_L1, {8, 0, 4, 12}},
    {"rectangle.righttwothirds.inset.filled"_L1, {4, 0, 8, 12}},
    {"rectangle.tophalf.inset.filled"_L1, {0, 0, 12, 6}},
};

std::optional<QRect> placeOf(const QString& name)
{
    const auto place = std::ranges::find(places, name, &std::pair<QLatin1StringView, QRect>::first);
    return place == std::end(places) ? std::nullopt : std::optional(place->second);
}

// Each drawing has its lines on the pixels of one size, and blurs at the other.
constexpr int smallSide = 16;
constexpr int largeSide = 22;

QString fileOf(const QString& name, int drawnSide)
{
    const auto symbol = std::ranges::find(symbols, name, &Symbol::name);
    if (symbol == std::end(symbols))
        return {};
    return QStandardPaths::locate(QStandardPaths::GenericDataLocation,
        u"icons/breeze/%1/%2/%3.svg"_s.arg(symbol->folder, QString::number(drawnSide), symbol->icon));
}

QIcon icon(const QString& name, int drawnSide)
{
    static QHash<std::pair<QString, int>, QIcon> icons; // each file is read once
    const auto known = icons.constFind({name, drawnSide});
    return known != icons.cend() ? *known : *icons.insert({name, drawnSide}, QIcon(fileOf(name, drawnSide)));
}

// The theme's ticks all look alike, as if whatever can be chosen were chosen already.
void drawChoice(QPainter& painter, int side, bool isChosen)
{
    const double unit = side / 16.0;
    painter.setRenderHint(QPainter::Antialiasing);
    painter.setPen(QPen(Qt::black, std::max(1.0, unit)));
    painter.setBrush(isChosen ? Qt::black : Qt::transparent);
    painter.drawEllipse(QRectF(0, 0, side, side).adjusted(1.5 * unit, 1.5 * unit, -1.5 * unit, -1.5 * unit));
    if (!isChosen)
        return;
    painter.setCompositionMode(QPainter::CompositionMode_Clear);
    painter.setPen(QPen(Qt::black, 1.5 * unit, Qt::SolidLine, Qt::RoundCap, Qt::RoundJoin));
    painter.drawPolyline(QPolygonF({{4.8 * unit, 8.3 * unit}, {7 * unit, 10.5 * unit}, {11.2 * unit, 5.8 * unit}}));
}

QPixmap drawn(const QString& name, int side, double pixelRatio)
{
    const QIcon small = side <= smallSide ? icon(name, smallSide) : QIcon();
    if (QPixmap themed = (small.isNull() ? icon(name, largeSide) : small).pixmap({side, side}, pixelRatio);
        !themed.isNull())
        return themed;

    QPixmap pixmap(QSize(side, side) * pixelRatio);
    pixmap.setDevicePixelRatio(pixelRatio);
    pixmap.fill(Qt::transparent);
    QPainter painter(&pixmap);
    if (name == "checkmark.circle"_L1 || name == "checkmark.circle.fill"_L1) {
        drawChoice(painter, side, name.endsWith("fill"_L1));
        return pixmap;
    }
    const int margin = side / 7;
    const QRect display = QRect(0, 0, side, side).adjusted(margin, margin + 1, -margin, -margin - 1);
    painter.setRenderHint(QPainter::Antialiasing);
    painter.setPen(QPen(Qt::black, 1, Qt::SolidLine, Qt::SquareCap, Qt::MiterJoin));
    painter.drawRect(QRectF(display).adjusted(0.5, 0.5, -0.5, -0.5));
    if (const auto place = placeOf(name)) {
        const QRect room = display.adjusted(2, 2, -2, -2);
        const auto scaled = QTransform::fromScale(room.width() / 12.0, room.height() / 12.0);
        painter.fillRect(scaled.mapRect(*place).translated(room.topLeft()), Qt::black);
    }
    return pixmap;
}

// Some symbols have a white sign on a coloured shape, which one colour would fill. It becomes a hole.
QImage withHoles(QImage symbol)
{
    constexpr int whitestShape = 100; // by its least channel
    symbol.convertTo(QImage::Format_ARGB32);
    for (int y = 0; y < symbol.height(); ++y) {
        auto* const line = reinterpret_cast<QRgb*>(symbol.scanLine(y));
        for (QRgb& pixel : std::span(line, std::size_t(symbol.width()))) {
            const int white = std::max(std::min({qRed(pixel), qGreen(pixel), qBlue(pixel)}), whitestShape);
            pixel = qRgba(0, 0, 0, qAlpha(pixel) * (255 - white) / (255 - whitestShape));
        }
    }
    return symbol;
}

}

QPixmap Symbols::pixmap(const QString& name, int side, const QColor& color, double pixelRatio)
{
    QPixmap pixmap = QPixmap::fromImage(withHoles(drawn(name, side, pixelRatio).toImage()));
    QPainter painter(&pixmap);
    painter.setCompositionMode(QPainter::CompositionMode_SourceIn);
    painter.fillRect(QRect(0, 0, side, side), color);
    return pixmap;
}

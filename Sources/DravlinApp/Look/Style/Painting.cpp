#include "Look/Style/Painting.h"

#include "Look/Style/Palette.h"

#include <QPainter>

namespace {

bool is(const QStyleOption& option, QStyle::State state) { return option.state.testAnyFlags(state); }

// What gets the focus as its window opens needs no ring yet.
bool wasReachedByKeys(const QStyleOption& option)
{
    return option.state.testFlags(QStyle::State_HasFocus | QStyle::State_KeyboardFocusChange);
}

QColor faintText(const QStyleOption& option) { return option.palette.color(QPalette::Disabled, ColorRole::text); }

QColor edgeOrFocus(const QStyleOption& option)
{
    return option.palette.color(is(option, QStyle::State_HasFocus) ? ColorRole::accent : ColorRole::edge);
}

void stroke(QPainter& painter, const QRect& around, const QPolygonF& points, const QColor& color, double width)
{
    painter.save();
    painter.setRenderHint(QPainter::Antialiasing);
    painter.setPen(QPen(color, width, Qt::SolidLine, Qt::RoundCap, Qt::RoundJoin));
    painter.drawPolyline(points.translated(QRectF(around).center()));
    painter.restore();
}

void tick(QPainter& painter, const QRect& around, const QColor& color)
{
    stroke(painter, around, QList<QPointF>{{-3.5, 0.5}, {-1, 3}, {3.5, -3}}, color, 1.8);
}

QRect lastMark(const QRect& place) { return place.adjusted(place.width() - Painting::markWidth - 3, 0, -3, 0); }

// One of several neighbours draws the whole band and shows its own part of it.
void partOfBand(QPainter& painter, const QRect& part, bool isFirst, bool isLast, int radius, const QColor& color)
{
    painter.save();
    painter.setClipRect(part, Qt::IntersectClip);
    Painting::plate(painter, part.adjusted(isFirst ? 0 : -2 * radius, 0, isLast ? 0 : 2 * radius, 0), radius, color);
    painter.restore();
}

}

void Painting::plate(QPainter& painter, const QRectF& place, double radius, const QColor& fill, const QColor& edge)
{
    const double inset = edge.isValid() ? 0.5 : 0;
    painter.save();
    painter.setRenderHint(QPainter::Antialiasing);
    painter.setPen(edge.isValid() ? QPen(edge) : QPen(Qt::NoPen));
    painter.setBrush(fill.isValid() ? QBrush(fill) : QBrush());
    painter.drawRoundedRect(place.adjusted(inset, inset, -inset, -inset), radius - inset, radius - inset);
    painter.restore();
}

bool Painting::isAccented(const QStyleOption& button)
{
    const auto* const push = qstyleoption_cast<const QStyleOptionButton*>(&button);
    return push && push->features.testFlag(QStyleOptionButton::DefaultButton) && is(button, QStyle::State_Enabled);
}

void Painting::button(QPainter& painter, const QStyleOption& option)
{
    const QPalette& colors = option.palette;
    const bool isPressed = is(option, QStyle::State_Sunken | QStyle::State_On);
    if (!is(option, QStyle::State_Enabled))
        return plate(painter, option.rect, controlRadius, {}, colors.color(ColorRole::line));
    if (!isAccented(option)) {
        const QPalette::ColorRole idle = is(option, QStyle::State_MouseOver) ? ColorRole::line : ColorRole::control;
        return plate(
            painter, option.rect, controlRadius, colors.color(isPressed ? ColorRole::edge : idle), edgeOrFocus(option));
    }
    plate(painter, option.rect, controlRadius, colors.color(ColorRole::accent).darker(isPressed ? 115 : 100));
    if (wasReachedByKeys(option))
        plate(painter, option.rect.adjusted(2, 2, -2, -2), controlRadius - 2, {}, colors.color(ColorRole::onAccent));
}

void Painting::field(QPainter& painter, const QStyleOption& option, int radius)
{
    const QPalette::ColorRole ground = is(option, QStyle::State_Enabled) ? ColorRole::field : ColorRole::surface;
    plate(painter, option.rect, radius, option.palette.color(ground), edgeOrFocus(option));
}

void Painting::checkBox(QPainter& painter, const QStyleOption& option)
{
    constexpr int radius = 4;
    const QPalette& colors = option.palette;
    const bool isEnabled = is(option, QStyle::State_Enabled);
    if (!isEnabled)
        plate(painter, option.rect, radius, colors.color(ColorRole::control), colors.color(ColorRole::edge));
    else if (is(option, QStyle::State_On | QStyle::State_NoChange))
        plate(painter, option.rect, radius, colors.color(ColorRole::accent));
    else
        plate(painter, option.rect, radius, colors.color(ColorRole::field), faintText(option));

    const QColor mark = isEnabled ? colors.color(ColorRole::onAccent) : faintText(option);
    if (is(option, QStyle::State_NoChange))
        stroke(painter, option.rect, QList<QPointF>{{-3.5, 0}, {3.5, 0}}, mark, 2);
    else if (is(option, QStyle::State_On))
        tick(painter, option.rect, mark);
}

void Painting::choice(QPainter& painter, const QStyleOption& option)
{
    button(painter, option);
    stroke(painter, lastMark(option.rect), QList<QPointF>{{-4, -2}, {0, 2}, {4, -2}},
        is(option, QStyle::State_Enabled) ? option.palette.color(ColorRole::secondText) : faintText(option), 1.3);
}

void Painting::slider(QPainter& painter, const QStyleOptionSlider& option, const QRect& handle)
{
    const QPalette& colors = option.palette;
    const QPointF knob(QRectF(handle).center().x(), QRectF(option.rect).center().y());
    QRectF groove(option.rect.left(), knob.y() - 2, option.rect.width(), 4);
    plate(painter, groove, 2, colors.color(ColorRole::edge));
    groove.setRight(knob.x());
    plate(painter, groove, 2, is(option, QStyle::State_Enabled) ? colors.color(ColorRole::accent) : faintText(option));

    const bool hasFocus = is(option, QStyle::State_HasFocus);
    const QRectF disc(knob - QPointF(8, 8), QSizeF(16, 16));
    plate(painter, disc, 8, hasFocus ? colors.color(ColorRole::accent) : faintText(option));
    const double ring = hasFocus ? 3 : 1;
    plate(painter, disc.adjusted(ring, ring, -ring, -ring), 8 - ring, Qt::white);
}

void Painting::scrollBar(QPainter& painter, const QStyleOptionSlider& option, const QRect& handle)
{
    if (option.minimum == option.maximum)
        return;
    const bool isUpright = option.orientation == Qt::Vertical;
    const bool isInUse = is(option, QStyle::State_MouseOver | QStyle::State_Sunken);
    plate(painter, handle.adjusted(0, 0, isUpright ? -2 : 0, isUpright ? 0 : -2), 3,
        isInUse ? faintText(option) : edgeOrFocus(option));
}

void Painting::tab(QPainter& painter, const QStyleOptionTab& option)
{
    const QPalette& colors = option.palette;
    const bool isAlone = option.position == QStyleOptionTab::OnlyOneTab;
    partOfBand(painter, option.rect, isAlone || option.position == QStyleOptionTab::Beginning,
        isAlone || option.position == QStyleOptionTab::End, wellRadius, colors.color(ColorRole::control));
    const bool isSelected = is(option, QStyle::State_Selected);
    if (isSelected) {
        plate(painter, option.rect.adjusted(2, 2, -2, -2), controlRadius, colors.color(ColorRole::raised),
            colors.color(wasReachedByKeys(option) ? ColorRole::accent : ColorRole::edge));
    }
    painter.setPen(colors.color(isSelected ? ColorRole::text : ColorRole::secondText));
    painter.drawText(option.rect, Qt::AlignCenter | Qt::TextHideMnemonic, option.text);
}

// Square, since without a compositor the corners of a round one would be black.
void Painting::popup(QPainter& painter, const QStyleOption& option)
{
    painter.fillRect(option.rect, option.palette.color(ColorRole::edge));
    painter.fillRect(option.rect.adjusted(1, 1, -1, -1), option.palette.color(ColorRole::raised));
}

void Painting::menuItem(QPainter& painter, const QStyleOptionMenuItem& option)
{
    const QPalette& colors = option.palette;
    painter.fillRect(option.rect, colors.color(ColorRole::raised));
    if (option.menuItemType == QStyleOptionMenuItem::Separator) {
        // In the dark, a menu is as light as an edge.
        QColor line = colors.color(QPalette::Active, ColorRole::text);
        line.setAlphaF(0.13f);
        return painter.fillRect(option.rect.left() + 6, option.rect.center().y(), option.rect.width() - 12, 1, line);
    }

    const bool isEnabled = is(option, QStyle::State_Enabled);
    QColor color = isEnabled ? colors.color(QPalette::Active, ColorRole::text) : faintText(option);
    if (isEnabled && is(option, QStyle::State_Selected)) {
        plate(painter, option.rect, controlRadius, colors.color(ColorRole::accent));
        color = colors.color(ColorRole::onAccent);
    }
    if (option.checked)
        tick(painter, lastMark(option.rect), color);
    else if (option.menuItemType == QStyleOptionMenuItem::SubMenu)
        stroke(painter, lastMark(option.rect), QList<QPointF>{{-2, -4}, {2, 0}, {-2, 4}}, color, 1.3);

    const QRect texts = option.rect.adjusted(textInset, 0, -textInset, 0);
    constexpr int flags = Qt::AlignVCenter | Qt::TextHideMnemonic | Qt::TextSingleLine;
    painter.save();
    painter.setFont(option.font);
    painter.setPen(color);
    painter.drawText(texts, flags | Qt::AlignLeft, option.text.section(u'\t', 0, 0));
    painter.drawText(texts, flags | Qt::AlignRight, option.text.section(u'\t', 1)); // its keys
    painter.restore();
}

void Painting::header(QPainter& painter, const QStyleOption& option)
{
    painter.fillRect(option.rect, option.palette.color(ColorRole::field));
    painter.fillRect(
        option.rect.left(), option.rect.bottom() - 4, option.rect.width(), 1, option.palette.color(ColorRole::line));
    if (const auto* const section = qstyleoption_cast<const QStyleOptionHeader*>(&option)) {
        const QRect place = option.rect.adjusted(cellInset, 0, 0, -6);
        painter.setPen(option.palette.color(ColorRole::secondText));
        painter.drawText(
            place, Qt::AlignVCenter, option.fontMetrics.elidedText(section->text, Qt::ElideRight, place.width()));
    }
}

void Painting::rowBand(QPainter& painter, const QStyleOptionViewItem& option, QPalette::ColorRole role)
{
    const auto position = option.viewItemPosition;
    const bool isInside = position == QStyleOptionViewItem::Middle;
    partOfBand(painter, option.rect, !isInside && position != QStyleOptionViewItem::End,
        !isInside && position != QStyleOptionViewItem::Beginning, controlRadius, option.palette.color(role));
}

#pragma once

#include <QStyleOption>

class QPainter;

// How each shared control looks in each of its states, in the colours of the option's palette.
namespace Painting {

constexpr int controlHeight = 28;
constexpr int controlRadius = 6;
constexpr int wellRadius = 8;
constexpr int textInset = 10; // from a control's edge to its text
constexpr int cellInset = 9;
constexpr int markWidth = 22; // the room of a chevron or a tick beside a text

// A rounded rectangle whose edge lies inside it. An invalid colour leaves that part out.
void plate(QPainter& painter, const QRectF& place, double radius, const QColor& fill, const QColor& edge = {});

bool isAccented(const QStyleOption& button);
void button(QPainter& painter, const QStyleOption& option);
void field(QPainter& painter, const QStyleOption& option, int radius);
void checkBox(QPainter& painter, const QStyleOption& option);
void choice(QPainter& painter, const QStyleOption& option);
void slider(QPainter& painter, const QStyleOptionSlider& option, const QRect& handle);
void scrollBar(QPainter& painter, const QStyleOptionSlider& option, const QRect& handle);
void tab(QPainter& painter, const QStyleOptionTab& option);
void popup(QPainter& painter, const QStyleOption& option);
void menuItem(QPainter& painter, const QStyleOptionMenuItem& option);
void header(QPainter& painter, const QStyleOption& option);
// This cell's part of the stripe or the selection, which is rounded at the ends of the row.
void rowBand(QPainter& painter, const QStyleOptionViewItem& option, QPalette::ColorRole role);

}

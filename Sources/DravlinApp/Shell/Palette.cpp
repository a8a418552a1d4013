#include "Shell/Palette.h"

#include <QColor>

namespace {

struct Colors {
    QRgb surface, control, line, text, secondaryText, accent, onAccent;
};

constexpr Colors light = {0xF8F8FC, 0xEEEEF3, 0xE3E3E9, 0x1C1E24, 0x646A78, 0x2D66F6, 0xFFFFFF};
constexpr Colors dark = {0x1F2129, 0x2C2E35, 0x313239, 0xECEEF2, 0xA3A8B4, 0x7BA2FF, 0x12141A};

}

QPalette dravlinPalette(ColorScheme scheme)
{
    const Colors& colors = scheme == ColorScheme::dark ? dark : light;
    const auto color = [](QRgb rgb) { return QColor::fromRgb(rgb); };

    QPalette palette(color(colors.text), color(colors.control), color(colors.line), color(colors.line),
        color(colors.line), color(colors.text), color(colors.text), color(colors.surface), color(colors.surface));
    palette.setColor(QPalette::PlaceholderText, color(colors.secondaryText));
    palette.setColor(QPalette::Highlight, color(colors.accent));
    palette.setColor(QPalette::HighlightedText, color(colors.onAccent));
    palette.setColor(QPalette::Link, color(colors.accent));
    return palette;
}

ColorScheme schemeOf(const QPalette& desktopPalette)
{
    const bool isDark =
        desktopPalette.color(QPalette::Window).lightness() < desktopPalette.color(QPalette::WindowText).lightness();
    return isDark ? ColorScheme::dark : ColorScheme::light;
}

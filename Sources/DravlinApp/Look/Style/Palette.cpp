#include "Look/Style/Palette.h"

#include "Desktop/DesktopAppearance.h"
#include "Workspace/WorkspacePreferences.h"

#include <QApplication>
#include <QFontDatabase>
#include <QToolTip>

#include <utility>

namespace {

struct Colors {
    QRgb surface, field, raised, control, edge, line, text, secondText, thirdText, onAccent;
    double selection; // how much of the accent lies behind a selected row
    QRgb accents[5]; // by DravlinAccentPreference
    bool isContrasting = false;
};

constexpr Colors light = {0xF8F8FC, 0xFFFFFF, 0xFFFFFF, 0xEEEEF3, 0xDCDCE3, 0xE3E3E9, 0x1C1E24, 0x5E6472, 0x9298A6,
    0xFFFFFF, 0.14, {0x2D66F6, 0x0A69EA, 0x8B46D8, 0x1F7F3F, 0xB85300}};
constexpr Colors dark = {0x1F2129, 0x191B22, 0x3C3D44, 0x2C2E35, 0x3C3D44, 0x313239, 0xECEEF2, 0xA3A8B4, 0x737987,
    0x12141A, 0.18, {0x7BA2FF, 0x5AA9FF, 0xC08CFF, 0x66CF86, 0xFFA24D}};

constexpr Colors contrastingLight = {0xFFFFFF, 0xFFFFFF, 0xFFFFFF, 0xF4F4F8, 0x767680, 0x767680, 0x000000, 0x3A3F4A,
    0x6A6F7C, 0xFFFFFF, 0.14, {0x1546C0, 0x0A50B4, 0x6F2DB8, 0x14602E, 0x8C3F00}, true};
constexpr Colors contrastingDark = {0x0E0F13, 0x0E0F13, 0x1A1B20, 0x1A1B20, 0x74757E, 0x74757E, 0xFFFFFF, 0xD0D4DE,
    0x9A9FAC, 0x12141A, 0.18, {0xA9C2FF, 0x9CCBFF, 0xD9BBFF, 0x8FE5A8, 0xFFC080}, true};

QColor mixed(const QColor& below, const QColor& above, double opacity)
{
    const auto channel = [&](float (QColor::*value)() const) {
        return float((below.*value)() * (1 - opacity) + (above.*value)() * opacity);
    };
    return QColor::fromRgbF(channel(&QColor::redF), channel(&QColor::greenF), channel(&QColor::blueF));
}

QPalette dravlinPalette(const Colors& colors, DravlinAccentPreference accentPreference)
{
    const auto color = [](QRgb rgb) { return QColor::fromRgb(rgb); };
    const QColor accent = color(colors.accents[std::size_t(accentPreference)]);

    QPalette palette(color(colors.text), color(colors.control), color(colors.edge), color(colors.line),
        color(colors.line), color(colors.text), color(colors.text), color(colors.field), color(colors.surface));
    palette.setColor(ColorRole::stripe, color(colors.surface));
    palette.setColor(ColorRole::raised, color(colors.raised));
    palette.setColor(ColorRole::secondText, color(colors.secondText));
    palette.setColor(ColorRole::accent, accent);
    palette.setColor(ColorRole::onAccent, color(colors.onAccent));
    const QColor selection = mixed(color(colors.surface), accent, colors.selection);
    palette.setColor(ColorRole::selection, selection);
    palette.setColor(ColorRole::selectionEdge, colors.isContrasting ? accent : selection);
    palette.setColor(QPalette::ToolTipText, color(colors.text));
    palette.setColor(QPalette::Link, accent);
    for (const auto role : {QPalette::WindowText, QPalette::Text, QPalette::ButtonText, ColorRole::secondText})
        palette.setColor(QPalette::Disabled, role, color(colors.thirdText));
    return palette;
}

}

void followAppearance(const WorkspacePreferences& preferences)
{
    static WorkspacePreferences latest;
    latest = preferences;
    if (static bool isFollowing = false; !std::exchange(isFollowing, true))
        DesktopAppearance::whenChanged([] { followAppearance(latest); });
    const bool wantsDark = preferences.theme == DravlinThemePreference::system
        ? DesktopAppearance::prefersDark()
        : preferences.theme == DravlinThemePreference::dark;
    const Colors& colors = DesktopAppearance::prefersHighContrast() ? (wantsDark ? contrastingDark : contrastingLight)
                                                                    : (wantsDark ? dark : light);
    const QPalette palette = dravlinPalette(colors, preferences.accent);
    if (palette == QApplication::palette())
        return;
    QApplication::setPalette(palette);
    QToolTip::setPalette(palette);
}

QFont fontOfSize(int pixels, QFont::Weight weight)
{
    QFont font;
    font.setPixelSize(pixels);
    font.setWeight(weight);
    return font;
}

QFont monospacedFontOfSize(int pixels, QFont::Weight weight)
{
    QFont font = fontOfSize(pixels, weight);
    font.setFamilies(QFontDatabase::systemFont(QFontDatabase::FixedFont).families());
    return font;
}

#include "Look/Style/Palette.h"

#include "GLib/Objects.h"
#include "Look/Controls.h"
#include "Look/Page.h"
#include "Support/Programs.h"
#include "Support/Testing.h"
#include "Workspace/WorkspacePreferences.h"

#include <QApplication>
#include <QToolTip>

#include <cmath>

using namespace Qt::StringLiterals;

namespace {

void follow(DravlinThemePreference theme, DravlinAccentPreference accent)
{
    WorkspacePreferences preferences;
    preferences.theme = theme;
    preferences.accent = accent;
    followAppearance(preferences);
    QCoreApplication::processEvents();
}

double contrast(const QColor& one, const QColor& other)
{
    const auto linear = [](double part) {
        return part <= 0.04045 ? part / 12.92 : std::pow((part + 0.055) / 1.055, 2.4);
    };
    const auto light = [&](const QColor& color) {
        return 0.2126 * linear(color.redF()) + 0.7152 * linear(color.greenF()) + 0.0722 * linear(color.blueF()) + 0.05;
    };
    return std::max(light(one) / light(other), light(other) / light(one));
}

}

TEST(PaletteTests, everyTextCanBeReadWithEveryAccentInBothThemes)
{
    using namespace ColorRole;
    const std::pair<QPalette::ColorRole, QList<QPalette::ColorRole>> grounds[] = {
        {text, {surface, field, stripe, raised, control, line, edge, selection}},
        {secondText, {surface, field, stripe, raised, control, selection}},
        {accent, {surface, field}},
        {onAccent, {accent}},
    };
    for (const auto theme : {DravlinThemePreference::light, DravlinThemePreference::dark}) {
        for (std::size_t index = 0; index < caseNames<DravlinAccentPreference>.size(); ++index) {
            follow(theme, DravlinAccentPreference(index));
            const QPalette palette = QApplication::palette();
            for (const auto& [ink, papers] : grounds) {
                for (const QPalette::ColorRole paper : papers) {
                    EXPECT_GE(contrast(palette.color(ink), palette.color(paper)), 4.5)
                        << palette.color(ink).name().toStdString() << " on "
                        << palette.color(paper).name().toStdString();
                }
            }
        }
    }
}

// Else a field is white on white to some.
TEST(PaletteTests, edgesStandOutWhereTheDesktopAsksForIt)
{
    const GLib::Owned<GSettings> desktop(g_settings_new("org.gnome.desktop.a11y.interface"));
    g_settings_set_boolean(desktop.get(), "high-contrast", true);
    for (const auto theme : {DravlinThemePreference::light, DravlinThemePreference::dark}) {
        follow(theme, {});
        const QPalette palette = QApplication::palette();
        for (const auto ground : {ColorRole::surface, ColorRole::field, ColorRole::control, ColorRole::raised})
            EXPECT_GE(contrast(palette.color(ColorRole::edge), palette.color(ground)), 3);
        EXPECT_GE(contrast(palette.color(ColorRole::secondText), palette.color(ColorRole::selection)), 7);
        EXPECT_GE(contrast(palette.color(ColorRole::selectionEdge), palette.color(ColorRole::surface)), 3);
    }
    g_settings_set_boolean(desktop.get(), "high-contrast", false);
}

TEST(PaletteTests, openWindowsFollowAtOnce)
{
    follow(DravlinThemePreference::light, DravlinAccentPreference::system);
    Page page({.title = u"Chat"_s, .size = {300, 200}});
    const QPushButton* const send = page.add(Controls::defaultButton(u"Send"_s, {}));
    page.present();

    follow(DravlinThemePreference::dark, DravlinAccentPreference::green);
    const QImage picture = page.grab().toImage();
    EXPECT_EQ(picture.pixelColor(2, 2).name(), u"#1f2129"_s);
    EXPECT_EQ(picture.pixelColor(send->pos() + QPoint(6, 14)).name(), u"#66cf86"_s);
    EXPECT_EQ(QToolTip::palette().color(ColorRole::raised).name(), u"#3c3d44"_s);
}

TEST(PaletteTests, openWindowsFollowTheDesktopWhenItTurnsDarkAndBack)
{
    follow(DravlinThemePreference::system, DravlinAccentPreference::system);
    const GLib::Owned<GSettings> desktop(g_settings_new("org.gnome.desktop.interface"));
    for (const auto& [style, surface] : {std::pair("prefer-dark", u"#1f2129"_s), {"default", u"#f8f8fc"_s}}) {
        g_settings_set_string(desktop.get(), "color-scheme", style);
        EXPECT_TRUE(comesTrue([&] { return QApplication::palette().color(ColorRole::surface).name() == surface; }));
    }
    qputenv("XDG_CURRENT_DESKTOP", "KDE"); // whose light themes may leave GNOME's setting dark
    g_settings_set_string(desktop.get(), "color-scheme", "prefer-dark");
    follow(DravlinThemePreference::system, DravlinAccentPreference::system);
    EXPECT_EQ(QApplication::palette().color(ColorRole::surface).name(), u"#f8f8fc"_s);
}

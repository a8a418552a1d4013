#include "Desktop/DesktopAppearance.h"

#include "Base/Files.h"
#include "Support/TestSettings.h"
#include "Support/Testing.h"

#include <QDir>

using namespace Qt::StringLiterals;

TEST(DesktopAppearanceDesktopTests, followsTheThemeAndTheScaleOfADesktopThatTellsThemOverX11Alone)
{
    qputenv("XDG_CURRENT_DESKTOP", "XFCE");
    EXPECT_FALSE(DesktopAppearance::prefersDark());
    EXPECT_EQ(DesktopAppearance::additionalScale(), 1);

    TestSettings desktop;
    for (const auto& [theme, isDark] : {std::pair("Adwaita-dark", true), {"Mint-Y-Dark-Aqua", true}, {"Adwaita", false},
             {"Arc-Darker", false}, {"", false}}) {
        for (const auto order : {QDataStream::BigEndian, QDataStream::LittleEndian}) {
            desktop.tell({{"Gdk/WindowScalingFactor", 2}, {"Net/ThemeName", QByteArray(theme)}}, order);
            EXPECT_EQ(DesktopAppearance::prefersDark(), isDark) << theme;
            EXPECT_EQ(DesktopAppearance::additionalScale(), 2);
        }
    }

    // Others tell Qt of it in their resolution.
    qputenv("XDG_CURRENT_DESKTOP", "GNOME");
    EXPECT_EQ(DesktopAppearance::additionalScale(), 1);
}

TEST(DesktopAppearanceDesktopTests, seesThatAThemeIsDarkWhoseNameDoesNotSaySo)
{
    const auto write = [](const QString& file, const QByteArray& text) {
        const QString path = QDir::home().filePath(u".themes/"_s + file);
        Files::createFolder(QFileInfo(path).path());
        Files::write(path, text);
    };
    write(u"BlackMATE/gtk-3.0/gtk.css"_s, "@import url(\"gtk-main.css\");\n");
    write(u"BlackMATE/gtk-3.0/gtk-main.css"_s,
        "@import url(\"gtk.css\");\n@define-color bg_color #3b3b3e;\n@define-color theme_bg_color @bg_color;\n");
    write(u"Menta/gtk-3.0/gtk.css"_s, "@define-color theme_bg_color #d4d4d4;\n@define-color theme_fg_color #101010;\n");
    write(u"Odd/gtk-3.0/gtk.css"_s, "@define-color theme_bg_color @theme_bg_color;\n");

    qputenv("XDG_CURRENT_DESKTOP", "MATE");
    TestSettings desktop;
    for (const auto& [theme, isDark] : {std::pair("BlackMATE", true), {"Menta", false}, {"Odd", false}}) {
        desktop.tell({{"Net/ThemeName", QByteArray(theme)}}, QDataStream::LittleEndian);
        EXPECT_EQ(DesktopAppearance::prefersDark(), isDark) << theme;
    }
}

TEST(DesktopAppearanceDesktopTests, takesOverWhatUsersSetForAllPrograms)
{
    qputenv("XDG_CURRENT_DESKTOP", "MATE");
    TestSettings desktop;
    desktop.tell({{"Net/IconThemeName", QByteArray("Papirus")}, {"Gtk/FontName", QByteArray("Fira Sans Condensed, 11")},
                     {"Net/DoubleClickTime", 800}, {"Net/CursorBlinkTime", 1500}},
        QDataStream::LittleEndian);
    const DesktopAppearance::Habits habits = DesktopAppearance::habits();
    EXPECT_EQ(habits.iconTheme, u"Papirus"_s);
    EXPECT_EQ(habits.font, u"Fira Sans Condensed"_s);
    EXPECT_EQ(habits.doubleClickTime, 800);
    EXPECT_EQ(habits.cursorBlinkTime, 1500);
}

#include "Desktop/DesktopAppearance.h"

#include "Base/Files.h"
#include "Support/Programs.h"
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
             {"Arc-Darker", false}, {"HighContrastInverse", true}, {"ContrastHigh", false}, {"", false}}) {
        for (const auto order : {QDataStream::BigEndian, QDataStream::LittleEndian}) {
            desktop.tell({{"Gdk/WindowScalingFactor", 2}, {"Net/ThemeName", QByteArray(theme)}}, order);
            EXPECT_EQ(DesktopAppearance::prefersDark(), isDark) << theme;
            EXPECT_EQ(DesktopAppearance::prefersHighContrast(), QByteArray(theme).contains("Contrast")) << theme;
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
    EXPECT_LT(DesktopAppearance::habits().cursorBlinkTime, 0) << "nothing is told";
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

TEST(DesktopAppearanceDesktopTests, followsWhatKdeAndLxqtKeepInFiles)
{
    const QDir home = QDir::home();
    for (const QString& folder : {u".config/lxqt"_s, u"dotfiles"_s})
        Files::createFolder(home.filePath(folder));
    Files::write(home.filePath(u"dotfiles/kdeglobals"_s), QByteArray());
    ASSERT_TRUE(QFile::link(home.filePath(u"dotfiles/kdeglobals"_s), home.filePath(u".config/kdeglobals"_s)));
    const std::tuple<const char*, QString, const char*> desktops[] = {
        {"KDE", u"dotfiles/kdeglobals"_s,
            "[Colors:Window]\nBackgroundNormal=32,35,38\n[General]\nfont=Source Sans 3,11,-1,5\n"
            "[Icons]\nTheme=Papirus\n[KDE]\nCursorBlinkRate=0\nDoubleClickInterval=800\n"},
        {"LXQt", u".config/lxqt/lxqt.conf"_s,
            "[General]\nicon_theme=Papirus\n[Palette]\nwindow_color=#31302d\n"
            "[Qt]\ncursorFlashTime=0\ndoubleClickInterval=800\nfont=\"Source Sans 3,11,-1,5\"\n"},
    };
    for (const auto& [name, file, settings] : desktops) {
        qputenv("XDG_CURRENT_DESKTOP", name);
        static bool wasDark = false;
        DesktopAppearance::whenChanged([] { wasDark = DesktopAppearance::prefersDark(); });
        EXPECT_FALSE(DesktopAppearance::prefersDark()) << name;
        Files::write(home.filePath(file), settings);
        EXPECT_TRUE(comesTrue([] { return std::exchange(wasDark, false); })) << name;
        const DesktopAppearance::Habits habits = DesktopAppearance::habits();
        EXPECT_EQ(habits.iconTheme, u"Papirus"_s) << name;
        EXPECT_EQ(habits.font, u"Source Sans 3"_s) << name;
        EXPECT_EQ(habits.doubleClickTime, 800) << name;
        EXPECT_EQ(habits.cursorBlinkTime, 0) << name;
    }
}

#include "System/PlasmaInputMethod.h"

#include "Base/Files.h"
#include "Support/Testing.h"

#include <QDir>

using namespace Qt::StringLiterals;

TEST(PlasmaInputMethodTests, isWhatPlasmasSettingsHaveChosenForWayland)
{
    const QString settings = QDir::home().filePath(u".config/kwinrc"_s);
    Files::createFolder(QFileInfo(settings).path());
    const QString fcitx = u"/usr/share/applications/org.fcitx.Fcitx5.desktop"_s;
    qputenv("WAYLAND_DISPLAY", "wayland-0");
    qputenv("XDG_CURRENT_DESKTOP", "KDE");
    EXPECT_EQ(plasmaInputMethod(), QString());
    const std::pair<QByteArray, QString> cases[] = {
        {"[Desktops]\nNumber=1\n\n[Wayland]\nInputMethod[$e]=" + fcitx.toUtf8() + "\n\n[Xwayland]\nScale=1\n", fcitx},
        {"[Wayland]\nInputMethod=" + fcitx.toUtf8() + '\n', fcitx},
        {"[Wayland]\nInputMethod=\n", {}},
    };
    for (const auto& [content, chosen] : cases) {
        Files::write(settings, content);
        EXPECT_EQ(plasmaInputMethod(), chosen) << content.toStdString();
    }
    Files::write(settings, cases[0].first);
    qunsetenv("WAYLAND_DISPLAY");
    EXPECT_EQ(plasmaInputMethod(), QString()) << "on X11, it has none";
}

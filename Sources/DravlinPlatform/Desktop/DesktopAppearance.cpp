#include "Desktop/DesktopAppearance.h"

#include "Base/PathBytes.h"
#include "Desktop/GtkTheme.h"
#include "GLib/Settings.h"
#include "System/CurrentDesktop.h"
#include "X11/DesktopSettings.h"
#include "X11/KeptConnection.h"

#include <QColor>
#include <QFileInfo>
#include <QRegularExpression>
#include <QSettings>
#include <QStandardPaths>

using namespace Qt::StringLiterals;

namespace {

GSettings* styleSettings()
{
    const char* const schema = isDesktop("X-Cinnamon"_L1) ? "org.x.apps.portal" : "org.gnome.desktop.interface";
    static GSettings* const settings = GLib::settings(schema, "color-scheme").release();
    return settings;
}

GSettings* contrastSettings()
{
    static GSettings* const settings = GLib::settings("org.gnome.desktop.a11y.interface", "high-contrast").release();
    return settings;
}

// Where KDE and LXQt keep what users set, of which they tell little over X11. Empty on other desktops.
QString settingsFile()
{
    return isDesktop("KDE"_L1) ? u"kdeglobals"_s : isDesktop("LXQt"_L1) ? u"lxqt/lxqt.conf"_s : QString();
}

// The user's own file comes first, and those for all users may have more.
QVariant kept(QLatin1StringView inKde, QLatin1StringView inLxqt)
{
    for (const QString& path : QStandardPaths::locateAll(QStandardPaths::GenericConfigLocation, settingsFile())) {
        const QSettings settings(path, QSettings::IniFormat);
        if (const QVariant value = settings.value(inKde, settings.value(inLxqt)); value.isValid())
            return value;
    }
    return {};
}

bool hasDarkColors = false; // in that file

void readColors()
{
    const QStringList parts = kept("Colors:Window/BackgroundNormal"_L1, "Palette/window_color"_L1).toStringList();
    const QColor color = // "32,35,38" or "#202326"
        parts.size() == 3 ? QColor(parts[0].toInt(), parts[1].toInt(), parts[2].toInt()) : QColor(parts.value(0));
    hasDarkColors = color.isValid() && color.lightnessF() < 0.5;
}

// Read only now and when they change, since whoever opens the launcher is to wait for no disk.
void watchColors(void (*follow)())
{
    readColors();
    const QString path =
        QStandardPaths::writableLocation(QStandardPaths::GenericConfigLocation) + u'/' + settingsFile();
    QStringList watched(path);
    const QFileInfo settings(path);
    if (settings.isSymLink() && settings.exists()) // people keep their settings elsewhere and link to them
        watched.append(settings.canonicalFilePath());
    for (const QString& name : std::as_const(watched)) {
        const GLib::Owned<GFile> file(g_file_new_for_path(bytesOfPath(name).constData()));
        if (GFileMonitor* const monitor = g_file_monitor_file(file.get(), G_FILE_MONITOR_NONE, nullptr, nullptr)) {
            g_signal_connect_swapped(monitor, "changed", G_CALLBACK(readColors), nullptr);
            g_signal_connect_swapped(monitor, "changed", G_CALLBACK(follow), nullptr);
        }
    }
}

QVariantMap settingsOverX11()
{
    try {
        return X11::desktopSettings();
    } catch (const Error<DesktopError>&) {
        return {};
    }
}

// Xfce, MATE and others have no other setting for how dark windows are, and how clear.
QString themeName()
{
    return qEnvironmentVariable("GTK_THEME", settingsOverX11().value(u"Net/ThemeName"_s).toString());
}

bool hasDarkTheme()
{
    // "Arc-Darker" has light windows.
    static const QRegularExpression dark(u"([-_:]dark|inverse)\\b"_s, QRegularExpression::CaseInsensitiveOption);
    const QString theme = themeName();
    return theme.contains(dark) || isGtkDark(theme);
}

}

bool DesktopAppearance::prefersDark()
{
    if (!settingsFile().isEmpty()) // KDE changes GNOME's setting one theme too late
        return hasDarkColors;
    GSettings* const settings = styleSettings();
    const QString choice = settings ? GLib::taken(g_settings_get_string(settings, "color-scheme")) : QString();
    return choice == "prefer-dark"_L1 || (choice != "prefer-light"_L1 && hasDarkTheme());
}

bool DesktopAppearance::prefersHighContrast()
{
    GSettings* const settings = contrastSettings();
    static const QRegularExpression clear(u"^(HighContrast|ContrastHigh)"_s);
    return (settings && g_settings_get_boolean(settings, "high-contrast")) || themeName().contains(clear);
}

void DesktopAppearance::whenChanged(void (*follow)())
{
    for (GSettings* const settings : {styleSettings(), contrastSettings()}) {
        if (settings)
            g_signal_connect_swapped(settings, "changed", G_CALLBACK(follow), nullptr);
    }
    if (!settingsFile().isEmpty())
        watchColors(follow);
}

DesktopAppearance::Habits DesktopAppearance::habits()
{
    const auto chosen = [settings = settingsOverX11()](
                            const QString& overX11, QLatin1StringView inKde, QLatin1StringView inLxqt) {
        const QVariant value = kept(inKde, inLxqt);
        return value.isValid() ? value : settings.value(overX11);
    };
    // "Cantarell 11", "Fira Sans Condensed, 11" or "Noto Sans,10,-1,5", which may come as a list.
    const QString font = chosen(u"Gtk/FontName"_s, "font"_L1, "Qt/font"_L1).toStringList().join(u',');
    const QVariant blinkTime = chosen(u"Net/CursorBlinkTime"_s, "KDE/CursorBlinkRate"_L1, "Qt/cursorFlashTime"_L1);
    return {.iconTheme = chosen(u"Net/IconThemeName"_s, "Icons/Theme"_L1, "icon_theme"_L1).toString(),
        .font = font.contains(u',') ? font.section(u',', 0, 0) : font.section(u' ', 0, -2),
        .doubleClickTime =
            chosen(u"Net/DoubleClickTime"_s, "KDE/DoubleClickInterval"_L1, "Qt/doubleClickInterval"_L1).toInt(),
        .cursorBlinkTime = blinkTime.isValid() ? blinkTime.toInt() : -1};
}

int DesktopAppearance::additionalScale()
{
    return isDesktop("XFCE"_L1) ? std::max(settingsOverX11().value(u"Gdk/WindowScalingFactor"_s).toInt(), 1) : 1;
}

bool DesktopAppearance::hasCompositor()
{
    try {
        return X11::KeptConnection()->selectionOwner("_NET_WM_CM_S0") != XCB_WINDOW_NONE;
    } catch (const Error<DesktopError>&) {
        return false;
    }
}

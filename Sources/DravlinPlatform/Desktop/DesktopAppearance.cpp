#include "Desktop/DesktopAppearance.h"

#include "Desktop/GtkTheme.h"
#include "GLib/Settings.h"
#include "System/CurrentDesktop.h"
#include "X11/DesktopSettings.h"
#include "X11/KeptConnection.h"

#include <QRegularExpression>

using namespace Qt::StringLiterals;

namespace {

GSettings* styleSettings()
{
    static GSettings* const settings = GLib::settings("org.gnome.desktop.interface", "color-scheme").release();
    return settings;
}

GSettings* contrastSettings()
{
    static GSettings* const settings = GLib::settings("org.gnome.desktop.a11y.interface", "high-contrast").release();
    return settings;
}

QVariantMap settingsOverX11()
{
    try {
        return X11::desktopSettings();
    } catch (const Error<DesktopError>&) {
        return {};
    }
}

// Xfce, MATE and others have no other setting for it. "Arc-Darker" has light windows.
bool hasDarkTheme()
{
    static const QRegularExpression dark(u"([-_:]dark|inverse)\\b"_s, QRegularExpression::CaseInsensitiveOption);
    const QString theme = qEnvironmentVariable("GTK_THEME", settingsOverX11().value(u"Net/ThemeName"_s).toString());
    return theme.contains(dark) || (!DesktopAppearance::speaksToQt() && isGtkDark(theme));
}

}

bool DesktopAppearance::prefersDark()
{
    GSettings* const settings = styleSettings();
    const QString choice = settings ? GLib::taken(g_settings_get_string(settings, "color-scheme")) : QString();
    return choice == "prefer-dark"_L1 || (choice != "prefer-light"_L1 && hasDarkTheme());
}

bool DesktopAppearance::prefersHighContrast()
{
    GSettings* const settings = contrastSettings();
    return settings && g_settings_get_boolean(settings, "high-contrast");
}

void DesktopAppearance::whenChanged(void (*follow)())
{
    for (GSettings* const settings : {styleSettings(), contrastSettings()}) {
        if (settings)
            g_signal_connect_swapped(settings, "changed", G_CALLBACK(follow), nullptr);
    }
}

bool DesktopAppearance::speaksToQt() { return isDesktop("KDE"_L1) || isDesktop("LXQt"_L1); }

DesktopAppearance::Habits DesktopAppearance::habits()
{
    if (speaksToQt())
        return {};
    const QVariantMap settings = settingsOverX11();
    const QString font = settings.value(u"Gtk/FontName"_s).toString(); // "Cantarell 11" or "Fira Sans Condensed, 11"
    return {.iconTheme = settings.value(u"Net/IconThemeName"_s).toString(),
        .font = font.section(u' ', 0, -2).section(u',', 0, 0),
        .doubleClickTime = settings.value(u"Net/DoubleClickTime"_s).toInt(),
        .cursorBlinkTime = settings.value(u"Net/CursorBlinkTime"_s).toInt()};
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

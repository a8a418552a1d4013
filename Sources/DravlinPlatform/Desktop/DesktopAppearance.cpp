#include "Desktop/DesktopAppearance.h"

#include "GLib/Objects.h"
#include "X11/KeptConnection.h"

using namespace Qt::StringLiterals;

namespace {

// Null where the desktop doesn't know this setting. Asking for it would end the process.
GSettings* settingsWith(const char* name, const char* key)
{
    GSettingsSchemaSource* const source = g_settings_schema_source_get_default();
    const std::unique_ptr<GSettingsSchema, decltype(&g_settings_schema_unref)> schema(
        source ? g_settings_schema_source_lookup(source, name, true) : nullptr, g_settings_schema_unref);
    return schema && g_settings_schema_has_key(schema.get(), key) ? g_settings_new_full(schema.get(), nullptr, nullptr)
                                                                  : nullptr;
}

}

bool DesktopAppearance::prefersDark()
{
    static GSettings* const settings = settingsWith("org.gnome.desktop.interface", "color-scheme");
    return settings && GLib::taken(g_settings_get_string(settings, "color-scheme")) == "prefer-dark"_L1;
}

bool DesktopAppearance::prefersHighContrast()
{
    static GSettings* const settings = settingsWith("org.gnome.desktop.a11y.interface", "high-contrast");
    return settings && g_settings_get_boolean(settings, "high-contrast");
}

bool DesktopAppearance::hasCompositor()
{
    try {
        return X11::KeptConnection()->selectionOwner("_NET_WM_CM_S0") != XCB_WINDOW_NONE;
    } catch (const Error<DesktopError>&) {
        return false;
    }
}

#include "Desktop/DesktopAppearance.h"

#include "X11/KeptConnection.h"

#include <gio/gio.h>

#include <memory>

bool DesktopAppearance::prefersDark()
{
    // Asking for a setting that the desktop doesn't know would end the process.
    GSettingsSchemaSource* const source = g_settings_schema_source_get_default();
    const std::unique_ptr<GSettingsSchema, decltype(&g_settings_schema_unref)> schema(
        source ? g_settings_schema_source_lookup(source, "org.gnome.desktop.interface", true) : nullptr,
        g_settings_schema_unref);
    if (!schema || !g_settings_schema_has_key(schema.get(), "color-scheme"))
        return false;

    static GSettings* const settings = g_settings_new_full(schema.get(), nullptr, nullptr);
    const std::unique_ptr<char, decltype(&g_free)> scheme(g_settings_get_string(settings, "color-scheme"), g_free);
    return g_str_equal(scheme.get(), "prefer-dark");
}

bool DesktopAppearance::hasCompositor()
{
    try {
        return X11::KeptConnection()->selectionOwner("_NET_WM_CM_S0") != XCB_WINDOW_NONE;
    } catch (const Error<DesktopError>&) {
        return false;
    }
}

#include "GLib/Settings.h"

GLib::Owned<GSettings> GLib::settings(const char* schema, const char* key, const char* path)
{
    GSettingsSchemaSource* const source = g_settings_schema_source_get_default();
    g_autoptr(GSettingsSchema) found = source ? g_settings_schema_source_lookup(source, schema, true) : nullptr;
    const bool isKnown = found && g_settings_schema_has_key(found, key);
    return Owned<GSettings>(isKnown ? g_settings_new_full(found, nullptr, path) : nullptr);
}

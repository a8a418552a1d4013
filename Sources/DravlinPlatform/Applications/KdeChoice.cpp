#include "Applications/KdeChoice.h"

#include "System/CurrentDesktop.h"

#include <QFile>
#include <QScopeGuard>
#include <QStandardPaths>

#include <gio/gdesktopappinfo.h>

using namespace Qt::StringLiterals;
using GLib::Owned;

namespace {

// For this type, or for one that it is derived from.
bool namesApplication(const QString& list, const char* type)
{
    const std::unique_ptr<GKeyFile, decltype(&g_key_file_unref)> choices(g_key_file_new(), g_key_file_unref);
    g_key_file_load_from_file(choices.get(), QFile::encodeName(list).constData(), G_KEY_FILE_NONE, nullptr);
    for (const char* const group : {"Default Applications", "Added Associations"}) {
        const std::unique_ptr<char*, decltype(&g_strfreev)> types(
            g_key_file_get_keys(choices.get(), group, nullptr, nullptr), g_strfreev);
        for (char* const* each = types.get(); each && *each; ++each) {
            if (g_content_type_is_a(type, *each))
                return true;
        }
    }
    return false;
}

bool isChosen(const char* type)
{
    const QStringList folders = QStandardPaths::standardLocations(QStandardPaths::GenericConfigLocation)
        + QStandardPaths::standardLocations(QStandardPaths::ApplicationsLocation);
    return std::any_of(folders.begin(), folders.end(), [type](const QString& folder) {
        return namesApplication(folder + "/kde-mimeapps.list"_L1, type)
            || namesApplication(folder + "/mimeapps.list"_L1, type);
    });
}

// Those that name the type come first, but for those that name a more general one, too: KDE takes these as for that.
std::pair<bool, int> fitness(gpointer application, const char* type)
{
    bool isForType = false, isForMore = false;
    const char* const* named = g_app_info_get_supported_types(G_APP_INFO(application));
    for (; named && *named; ++named) {
        const bool isSame = g_content_type_equals(type, *named);
        isForType |= isSame;
        isForMore |= !isSame && g_content_type_is_a(type, *named);
    }
    const auto preference = g_desktop_app_info_get_string(G_DESKTOP_APP_INFO(application), "InitialPreference");
    return {isForType && !isForMore, GLib::taken(preference).toInt()};
}

}

Owned<GAppInfo> KdeChoice::forFile(GFile* file)
{
    const Owned<GFileInfo> information(
        g_file_query_info(file, G_FILE_ATTRIBUTE_STANDARD_CONTENT_TYPE, G_FILE_QUERY_INFO_NONE, nullptr, nullptr));
    const char* const type = information ? g_file_info_get_content_type(information.get()) : nullptr;
    return type ? forType(type) : nullptr;
}

Owned<GAppInfo> KdeChoice::forType(const char* type)
{
    if (!isDesktop("KDE"_L1) || isChosen(type))
        return {};
    GList* const applications = g_app_info_get_all_for_type(type); // also those for what it is derived from
    const auto release = qScopeGuard([applications] { g_list_free_full(applications, g_object_unref); });
    const GList* fittest = applications;
    for (const GList* each = applications; each; each = each->next) {
        if (fitness(each->data, type) > fitness(fittest->data, type))
            fittest = each;
    }
    return Owned<GAppInfo>(fittest ? G_APP_INFO(g_object_ref(fittest->data)) : nullptr);
}

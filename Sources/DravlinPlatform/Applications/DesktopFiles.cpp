#include "Applications/DesktopFiles.h"

#include "Applications/Launch.h"
#include "GLib/Objects.h"

#include <QFile>
#include <QFileInfo>
#include <QScopeGuard>

using namespace Qt::StringLiterals;
using GLib::Owned;

namespace {

// Not every file manager knows how to show one file.
bool showInFileManager(GFile* file)
{
    const auto bus = GLib::sessionBus();
    if (!bus)
        return false;
    constexpr int patienceInMilliseconds = 3'000; // it may have to start
    const std::unique_ptr<char, decltype(&g_free)> address(g_file_get_uri(file), g_free);
    const char* const addresses[] = {address.get(), nullptr};
    GError* error = nullptr;
    const auto release = qScopeGuard([&error] { g_clear_error(&error); });
    GVariant* const answer =
        g_dbus_connection_call_sync(bus.get(), "org.freedesktop.FileManager1", "/org/freedesktop/FileManager1",
            "org.freedesktop.FileManager1", "ShowItems", g_variant_new("(^ass)", addresses, ""), nullptr,
            G_DBUS_CALL_FLAGS_NONE, patienceInMilliseconds, nullptr, &error);
    if (answer)
        g_variant_unref(answer);
    return answer || g_error_matches(error, G_IO_ERROR, G_IO_ERROR_TIMED_OUT); // a slow one is still on its way
}

// Each also stands for the kinds that are derived from it.
constexpr const char* programTypes[] = {
    "application/x-executable", // scripts too
    "application/x-desktop",
    "application/x-ms-dos-executable", // this and the next two, where Wine is installed
    "application/x-msi",
    "application/x-ms-shortcut",
    "application/x-java-archive", // and these two where Java is
    "application/x-java-jnlp-file",
};

bool isProgram(GFileInfo* file)
{
    const char* const type = g_file_info_get_content_type(file);
    const bool mayRun = g_file_info_get_attribute_boolean(file, G_FILE_ATTRIBUTE_ACCESS_CAN_EXECUTE);
    // On a USB stick all files may run, pictures among them.
    return (mayRun && g_content_type_can_be_executable(type))
        || std::ranges::any_of(programTypes, [type](const char* known) { return g_content_type_is_a(type, known); });
}

}

void DesktopFiles::reveal(const QString& path)
{
    const QFileInfo information(path);
    if (!information.exists() && !information.isSymLink())
        throw Error(LaunchError::failed, {path, u"there is no such file"_s});
    const Owned<GFile> file(g_file_new_for_path(QFile::encodeName(path).constData()));
    if (!showInFileManager(file.get()))
        Launch::file(information.absolutePath());
}

bool DesktopFiles::isDocument(const QString& path)
{
    const Owned<GFile> file(g_file_new_for_path(QFile::encodeName(path).constData()));
    constexpr const char* asked = G_FILE_ATTRIBUTE_STANDARD_TYPE "," G_FILE_ATTRIBUTE_STANDARD_CONTENT_TYPE
                                                                 "," G_FILE_ATTRIBUTE_ACCESS_CAN_EXECUTE;
    const Owned<GFileInfo> found(g_file_query_info(file.get(), asked, G_FILE_QUERY_INFO_NONE, nullptr, nullptr));
    if (!found)
        return false;
    const GFileType type = g_file_info_get_file_type(found.get());
    return type == G_FILE_TYPE_DIRECTORY || (type == G_FILE_TYPE_REGULAR && !isProgram(found.get()));
}

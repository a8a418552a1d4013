#include "Applications/DesktopFiles.h"

#include "Applications/AskDisk.h"
#include "Applications/StartToken.h"
#include "Base/PathBytes.h"
#include "GLib/Objects.h"
#include "GLib/SessionService.h"

#include <QFile>
#include <QFileInfo>

#include <sys/stat.h>

using namespace Qt::StringLiterals;
using GLib::Owned;

namespace {

// Not every file manager knows how to show one file.
bool showInFileManager(GFile* file)
{
    const std::unique_ptr<char, decltype(&g_free)> address(g_file_get_uri(file), g_free);
    const char* const addresses[] = {address.get(), nullptr};
    constexpr char service[] = "org.freedesktop.FileManager1";
    const QByteArray token = startToken();
    // GNOME's file manager heeds the token below for a new window only, and MATE's never does. Their windows come to
    // the front by what the program was told before, here with nothing to open. Others don't know these paths.
    if (const auto bus = GLib::sessionBus()) {
        GVariantDict dictionary;
        g_variant_dict_init(&dictionary, nullptr);
        for (const char* const name : {"activation-token", "desktop-startup-id"}) // on Wayland, on X11
            g_variant_dict_insert(&dictionary, name, "s", token.constData());
        const Owned<GVariant> details(g_variant_ref_sink(g_variant_dict_end(&dictionary)));
        const auto tell = [&](const char* path, const char* method, GVariant* arguments) {
            g_dbus_connection_call(bus.get(), service, path, "org.freedesktop.Application", method, arguments, nullptr,
                G_DBUS_CALL_FLAGS_NONE, -1, nullptr, nullptr, nullptr);
        };
        tell("/org/gnome/Nautilus", "Open", g_variant_new("(as@a{sv})", nullptr, details.get()));
        // Here "Open" would show the home folder.
        tell("/org/mate/Caja", "Activate", g_variant_new("(@a{sv})", details.get()));
    }
    return GLib::askSessionService(service, "/org/freedesktop/FileManager1", service, "ShowItems",
               g_variant_new("(^ass)", addresses, token.constData()))
        != nullptr;
}

// Each also stands for the kinds that are derived from it.
constexpr const char* programTypes[] = {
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
    const auto isA = [type](const char* known) { return bool(g_content_type_is_a(type, known)); };
    // On a USB stick all files may run, pictures among them. A script that may not run is a text like others.
    return (mayRun && g_content_type_can_be_executable(type)) || (isA("application/x-executable") && !isA("text/plain"))
        || std::ranges::any_of(programTypes, isA);
}

}

void DesktopFiles::reveal(const QString& path)
{
    const QByteArray bytes = bytesOfPath(path);
    const auto isThere = [bytes] {
        struct stat status;
        return ::lstat(bytes.constData(), &status) == 0;
    };
    if (!askDisk(path, isThere))
        throw ErrorWithReason(LaunchError::failed, {path}, u"The file or folder doesn’t exist."_s);
    const Owned<GFile> file(g_file_new_for_path(bytes.constData()));
    if (!showInFileManager(file.get()))
        Launch::file(QFileInfo(path).absolutePath());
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

#include "System/DesktopFiles.h"

#include "GLib/Objects.h"
#include "System/Launch.h"

#include <QFile>
#include <QFileInfo>

using namespace Qt::StringLiterals;
using GLib::Owned;

namespace {

// Not every file manager knows how to show one file.
bool showInFileManager(GFile* file)
{
    const auto bus = GLib::sessionBus();
    if (!bus)
        return false;
    constexpr int patienceInMilliseconds = 5'000; // it may have to start
    const std::unique_ptr<char, decltype(&g_free)> address(g_file_get_uri(file), g_free);
    const char* const addresses[] = {address.get(), nullptr};
    GVariant* const answer =
        g_dbus_connection_call_sync(bus.get(), "org.freedesktop.FileManager1", "/org/freedesktop/FileManager1",
            "org.freedesktop.FileManager1", "ShowItems", g_variant_new("(^ass)", addresses, ""), nullptr,
            G_DBUS_CALL_FLAGS_NONE, patienceInMilliseconds, nullptr, nullptr);
    if (answer)
        g_variant_unref(answer);
    return answer;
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

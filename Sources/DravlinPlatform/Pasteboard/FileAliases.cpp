#include "Pasteboard/FileAliases.h"

#include "Background/CallsInTurn.h"
#include "GLib/Objects.h"

#include <sys/xattr.h>

#include <climits>

using GLib::Owned;

namespace {

// GNOME's file manager has addresses of its own for recent files, such as "recent:///68007de0a5ad2e9f".
bool isRecent(const QByteArray& address) { return address.startsWith("recent:"); }

QByteArray recentFile(const QByteArray& address)
{
    constexpr const char* target = G_FILE_ATTRIBUTE_STANDARD_TARGET_URI;
    const Owned<GFile> recent(g_file_new_for_uri(address.constData()));
    const Owned<GFileInfo> info(g_file_query_info(recent.get(), target, G_FILE_QUERY_INFO_NONE, nullptr, nullptr));
    const char* const file = info ? g_file_info_get_attribute_string(info.get(), target) : nullptr;
    return file ? QByteArray(file) : address;
}

// Programs in a sandbox see the user's files in a folder that is made anew at each login.
bool isFromSandbox(const QByteArray& address)
{
    return address.startsWith("file://" + QByteArray(g_get_user_runtime_dir()) + "/doc/");
}

QByteArray fileOutsideSandbox(const QByteArray& address)
{
    const Owned<GFile> seen(g_file_new_for_uri(address.constData()));
    QByteArray path(PATH_MAX, '\0');
    if (::getxattr(g_file_peek_path(seen.get()), "user.document-portal.host-path", path.data(), PATH_MAX - 1) <= 0)
        return address;
    const Owned<GFile> file(g_file_new_for_path(path.constData()));
    return GLib::taken(g_file_get_uri(file.get())).toUtf8();
}

bool isAlias(const QByteArray& address) { return isRecent(address) || isFromSandbox(address); }

}

std::optional<QList<QByteArray>> FileAliases::resolved(QList<QByteArray> addresses)
{
    if (std::ranges::none_of(addresses, isAlias))
        return std::nullopt;
    // Their services look at each file, and its disk may be out of reach.
    static CallsInTurn& calls = *new CallsInTurn(std::chrono::seconds(3)); // one may outlast the program's end
    auto files = calls.outcome([addresses = std::move(addresses)]() mutable {
        for (QByteArray& address : addresses) {
            if (isAlias(address))
                address = isRecent(address) ? recentFile(address) : fileOutsideSandbox(address);
        }
        return addresses;
    });
    return files ? std::optional(files->get()) : std::nullopt;
}

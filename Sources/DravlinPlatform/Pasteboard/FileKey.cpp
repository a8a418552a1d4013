#include "Pasteboard/FileKey.h"

#include "Background/CallsInTurn.h"
#include "Base/Descriptor.h"
#include "Base/Error.h"
#include "GLib/Objects.h"
#include "System/Sandbox.h"

#include <gio/gunixfdlist.h>

#include <fcntl.h>

using GLib::Owned;

namespace {

// Nobody feels that in a paste. The portal may hang, and the file's disk be out of reach.
template <typename Call>
auto outcomeAtOnce(Call call) -> std::invoke_result_t<Call>
{
    static CallsInTurn& calls = *new CallsInTurn(std::chrono::milliseconds(200)); // one may outlast the program's end
    auto outcome = calls.outcome(std::move(call));
    return outcome ? outcome->get() : std::invoke_result_t<Call>();
}

QByteArray pathOf(const QByteArray& address)
{
    const Owned<GFile> file(g_file_new_for_uri(address.constData()));
    return g_file_peek_path(file.get());
}

Owned<GVariant> ask(const char* method, GVariant* arguments, GUnixFDList* files = nullptr)
{
    // Kept, as the portal forgets the keys of whoever leaves the bus.
    static GDBusConnection* const bus = GLib::sessionBus().release();
    const Owned<GVariant> held(g_variant_ref_sink(arguments));
    if (!bus)
        return nullptr;
    return Owned<GVariant>(g_dbus_connection_call_with_unix_fd_list_sync(bus, "org.freedesktop.portal.Documents",
        "/org/freedesktop/portal/documents", "org.freedesktop.portal.FileTransfer", method, arguments, nullptr,
        G_DBUS_CALL_FLAGS_NONE, -1, files, nullptr, nullptr, nullptr));
}

QByteArray newKey(const QByteArray& path)
{
    static QByteArray last;
    if (!last.isEmpty())
        ask("StopTransfer", g_variant_new("(s)", last.constData()));
    last.clear();

    const Descriptor file(::open(path.constData(), O_PATH | O_CLOEXEC));
    const Owned<GUnixFDList> files(g_unix_fd_list_new());
    if (file.get() < 0 || g_unix_fd_list_append(files.get(), file.get(), nullptr) < 0)
        return {};
    // File managers let it be changed, too. People may paste it more than once.
    const auto begun = ask("StartTransfer", g_variant_new_parsed("({'writable': <true>, 'autostop': <false>},)"));
    if (!begun || !g_variant_is_of_type(begun.get(), G_VARIANT_TYPE("(s)")))
        return {};
    const char* key = nullptr;
    g_variant_get(begun.get(), "(&s)", &key);
    if (ask("AddFiles", g_variant_new_parsed("(%s, [@h 0], @a{sv} {})", key), files.get()))
        last = key;
    return last;
}

}

bool FileKey::isNeeded(const QByteArray& address, qint64 processID)
{
    return !Sandbox::application(processID).isEmpty()
        && outcomeAtOnce([=] { return Sandbox::hides(pathOf(address), processID); });
}

QByteArray FileKey::of(const QByteArray& address)
{
    return outcomeAtOnce([=] { return newKey(pathOf(address)); });
}

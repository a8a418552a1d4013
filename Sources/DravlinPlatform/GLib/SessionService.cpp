#include "GLib/SessionService.h"

GLib::Owned<GVariant> GLib::askSessionService(
    const char* service, const char* path, const char* interface, const char* method, GVariant* arguments)
{
    constexpr int patienceInMilliseconds = 3'000;
    const Owned<GVariant> held(g_variant_ref_sink(arguments));
    const auto bus = sessionBus();
    if (!bus)
        return nullptr;
    g_autoptr(GError) error = nullptr;
    Owned<GVariant> answer(g_dbus_connection_call_sync(bus.get(), service, path, interface, method, arguments, nullptr,
        G_DBUS_CALL_FLAGS_NONE, patienceInMilliseconds, nullptr, &error));
    if (g_error_matches(error, G_IO_ERROR, G_IO_ERROR_TIMED_OUT))
        answer.reset(g_variant_ref_sink(g_variant_new("()")));
    return answer;
}

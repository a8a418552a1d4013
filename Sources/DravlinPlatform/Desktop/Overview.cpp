#include "Desktop/Overview.h"

#include "Background/Background.h"
#include "Background/Pause.h"
#include "GLib/Objects.h"
#include "System/CurrentDesktop.h"

#include <QDeadlineTimer>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

bool leaveOverview()
{
    const auto bus = isDesktop("GNOME"_L1) ? GLib::sessionBus() : nullptr;
    if (!bus)
        return false;
    const auto ask = [&](const char* method, GVariant* arguments) {
        constexpr int patienceInMilliseconds = 1'000;
        return GLib::Owned<GVariant>(g_dbus_connection_call_sync(bus.get(), "org.gnome.Shell", "/org/gnome/Shell",
            "org.freedesktop.DBus.Properties", method, arguments, nullptr, G_DBUS_CALL_FLAGS_NO_AUTO_START,
            patienceInMilliseconds, nullptr, nullptr));
    };
    const GLib::Owned<GVariant> yes(g_variant_ref_sink(g_variant_new("(v)", g_variant_new_boolean(true))));
    const auto isOpen = [&] {
        const auto answer = ask("Get", g_variant_new("(ss)", "org.gnome.Shell", "OverviewActive"));
        return answer && g_variant_equal(answer.get(), yes.get());
    };
    if (!isOpen())
        return false;
    ask("Set", g_variant_new("(ssv)", "org.gnome.Shell", "OverviewActive", g_variant_new_boolean(false)));
    const QDeadlineTimer longest(3s);
    while (isOpen() && !longest.hasExpired() && pause(10ms, Background::quitting())) { }
    return true;
}

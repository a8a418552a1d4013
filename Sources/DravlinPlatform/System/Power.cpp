#include "System/Power.h"

#include "Background/Background.h"
#include "Background/Pause.h"
#include "GLib/SessionService.h"
#include "Processes/ChildProgram.h"
#include "System/CurrentDesktop.h"
#include "X11/Keyboard.h"

#include <QCoreApplication>
#include <QStandardPaths>
#include <QTemporaryFile>

#include <xcb/dpms.h>

#include <thread>

using namespace std::chrono_literals;
using namespace Qt::StringLiterals;

namespace {

using Value = GLib::Owned<GVariant>;

struct Service {
    GBusType bus;
    const char* name;
    const char* path;
    const char* interface;
};

constexpr Service logind{
    G_BUS_TYPE_SYSTEM, "org.freedesktop.login1", "/org/freedesktop/login1", "org.freedesktop.login1.Manager"};
constexpr Service ownSession{G_BUS_TYPE_SYSTEM, "org.freedesktop.login1", "/org/freedesktop/login1/session/auto",
    "org.freedesktop.login1.Session"};
constexpr Service gnomeDisplays{G_BUS_TYPE_SESSION, "org.gnome.Mutter.DisplayConfig", "/org/gnome/Mutter/DisplayConfig",
    "org.gnome.Mutter.DisplayConfig"};
constexpr Service gnomeIdleMonitor{G_BUS_TYPE_SESSION, "org.gnome.Mutter.IdleMonitor",
    "/org/gnome/Mutter/IdleMonitor/Core", "org.gnome.Mutter.IdleMonitor"};
constexpr Service plasmaPowerKeys{
    G_BUS_TYPE_SESSION, "org.kde.kglobalaccel", "/component/org_kde_powerdevil", "org.kde.kglobalaccel.Component"};

constexpr Service screenSaver(const char* name, const char* path) { return {G_BUS_TYPE_SESSION, name, path, name}; }
constexpr Service screenSavers[] = {
    screenSaver("org.freedesktop.ScreenSaver", "/org/freedesktop/ScreenSaver"),
    screenSaver("org.gnome.ScreenSaver", "/org/gnome/ScreenSaver"),
    screenSaver("org.cinnamon.ScreenSaver", "/org/cinnamon/ScreenSaver"),
    screenSaver("org.mate.ScreenSaver", "/org/mate/ScreenSaver"),
    screenSaver("org.xfce.ScreenSaver", "/org/xfce/ScreenSaver"),
};

// Null when nobody answers or the service refuses.
Value call(const Service& service, const char* method, GVariant* arguments = nullptr, GError** error = nullptr)
{
    constexpr int patienceInMilliseconds = 1'000;
    const Value held(arguments ? g_variant_ref_sink(arguments) : nullptr);
    const auto bus = GLib::bus(service.bus);
    return Value(bus ? g_dbus_connection_call_sync(bus.get(), service.name, service.path, service.interface, method,
                     arguments, nullptr, G_DBUS_CALL_FLAGS_NO_AUTO_START, patienceInMilliseconds, nullptr, error)
                     : nullptr);
}

constexpr Service propertiesOf(const Service& service)
{
    return {service.bus, service.name, service.path, "org.freedesktop.DBus.Properties"};
}

// Of an answer that is one truth value, which properties put into a box.
bool isTrue(const Value& answer)
{
    if (!answer || g_variant_n_children(answer.get()) != 1)
        return false;
    Value value(g_variant_get_child_value(answer.get(), 0));
    if (g_variant_is_of_type(value.get(), G_VARIANT_TYPE_VARIANT))
        value.reset(g_variant_get_variant(value.get()));
    return g_variant_is_of_type(value.get(), G_VARIANT_TYPE_BOOLEAN) && g_variant_get_boolean(value.get());
}

bool isLocked()
{
    return isTrue(call(propertiesOf(ownSession), "Get", g_variant_new("(ss)", ownSession.interface, "LockedHint")))
        || std::ranges::any_of(
            screenSavers, [](const Service& screenSaver) { return isTrue(call(screenSaver, "GetActive")); });
}

bool run(const QString& program, const QStringList& arguments)
{
    try {
        const ChildProgram command{.program = program, .arguments = arguments, .timeLimit = 3s};
        return command.run(Background::quitting()).exitCode == 0;
    } catch (const Error<ChildProgramError>&) {
        return false;
    }
}

// Until that is so, or for three seconds.
bool comesTrue(const std::function<bool()>& condition)
{
    const QDeadlineTimer patience(3s);
    do {
        if (condition())
            return true;
    } while (pause(50ms, Background::quitting()) && !patience.hasExpired());
    return false;
}

// LXQt has it from Debian. Asked as the others are, it may cover the screen without locking it.
bool lockWithXScreenSaver() { return run(u"xscreensaver-command"_s, {u"-lock"_s}); }

// Sway starts it: if it ended with us, the screen would stay locked for good. It goes on in the background once the
// screen is locked, and only then the sign is taken away.
bool lockOnSway()
{
    QTemporaryFile sign;
    if (!qEnvironmentVariableIsSet("SWAYSOCK") || QStandardPaths::findExecutable(u"swaylock"_s).isEmpty()
        || !sign.open())
        return false;
    const QString command = u"swaylock -f && rm '%1'"_s.arg(sign.fileName());
    return run(u"swaymsg"_s, {u"exec"_s, command}) && comesTrue([&] { return !QFile::exists(sign.fileName()); });
}

// It runs only while it has something to do, and wants a message for the locked screen.
void lockOnCinnamon()
{
    constexpr char service[] = "org.cinnamon.ScreenSaver";
    GLib::askSessionService(service, "/org/cinnamon/ScreenSaver", service, "Lock", g_variant_new("(s)", ""));
}

bool setGnomeDisplays(gint32 powerSaveMode)
{
    return call(propertiesOf(gnomeDisplays), "Set",
               g_variant_new("(ssv)", gnomeDisplays.interface, "PowerSaveMode", g_variant_new_int32(powerSaveMode)))
        != nullptr;
}

void waitForGnomesUser(const std::stop_token& stop)
{
    const std::unique_ptr<GMainContext, decltype(&g_main_context_unref)> events(
        g_main_context_new(), g_main_context_unref);
    g_main_context_push_thread_default(events.get());
    bool isBack = false;
    const auto notice = [](GDBusConnection*, const char*, const char*, const char*, const char*, GVariant*,
                            void* noted) { *static_cast<bool*>(noted) = true; };
    const auto& [type, name, path, interface] = gnomeIdleMonitor;
    if (const auto bus = GLib::bus(type)) {
        const guint subscription = g_dbus_connection_signal_subscribe(bus.get(), name, interface, "WatchFired", path,
            nullptr, G_DBUS_SIGNAL_FLAGS_NONE, notice, &isBack, nullptr);
        const std::stop_callback wakeUp(stop, [&] { g_main_context_wakeup(events.get()); });
        const bool isWatched = call(gnomeIdleMonitor, "AddUserActiveWatch") != nullptr;
        while (isWatched && !isBack && !stop.stop_requested())
            g_main_context_iteration(events.get(), true);
        g_dbus_connection_signal_unsubscribe(bus.get(), subscription);
    }
    g_main_context_pop_thread_default(events.get());
}

// GNOME turns them on again only where it has turned them off by itself. Else they stay dark, whatever one presses.
bool turnOffOnGnome()
{
    constexpr gint32 on = 0, off = 3;
    if (!setGnomeDisplays(off))
        return false;
    const auto turnOnAgain = [quitting = Background::quitting()](const std::stop_token&) {
        pause(1s, quitting); // the hand that has clicked may still move
        waitForGnomesUser(quitting);
        setGnomeDisplays(on);
    };
    Background::run(qApp, Background::Kind::longWait, turnOnAgain).letFinish();
    return true;
}

bool turnOffThroughServer(X11::Connection& connection)
{
    const auto* const extension = xcb_get_extension_data(connection, &xcb_dpms_id);
    if (!extension || !extension->present)
        return false;
    const auto state = [&] { return connection.reply(xcb_dpms_info_reply, xcb_dpms_info(connection)); };
    if (const auto before = state(); before && !before->state) {
        // The user had them never rest. They still won't by themselves.
        xcb_dpms_set_timeouts(connection, 0, 0, 0);
        xcb_dpms_enable(connection);
    }
    xcb_dpms_force_level(connection, XCB_DPMS_DPMS_MODE_OFF);
    const auto after = state();
    return after && after->power_level == XCB_DPMS_DPMS_MODE_OFF;
}

// On Wayland, Plasma offers it as what a key may do, and in no other way. Other desktops may still list that key.
bool turnOffOnPlasma()
{
    return isDesktop("KDE"_L1) && call(plasmaPowerKeys, "invokeShortcut", g_variant_new("(s)", "Turn Off Screen"));
}

}

bool Power::suspend()
{
    g_autoptr(GError) error = nullptr;
    constexpr gboolean mayAskForPassword = true;
    return call(logind, "Suspend", g_variant_new("(b)", mayAskForPassword), &error)
        || g_error_matches(error, G_IO_ERROR, G_IO_ERROR_TIMED_OUT);
}

bool Power::lockScreen()
{
    if (lockWithXScreenSaver() || lockOnSway())
        return true;
    if (isDesktop("X-Cinnamon"_L1))
        lockOnCinnamon();
    call(ownSession, "Lock");
    for (const Service& screenSaver : screenSavers)
        call(screenSaver, "Lock");
    return comesTrue(isLocked);
}

bool Power::turnDisplaysOff()
{
    X11::Connection connection;
    X11::waitForReleasedKeys(connection);
    return turnOffOnGnome() || turnOffThroughServer(connection) || turnOffOnPlasma();
}

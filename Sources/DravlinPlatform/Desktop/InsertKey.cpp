#include "Desktop/InsertKey.h"

#include "Base/Files.h"
#include "Desktop/AccessibleElements.h"
#include "Desktop/FocusedText.h"
#include "GLib/SessionService.h"
#include "GLib/Settings.h"
#include "Json/Json.h"
#include "X11/DesktopError.h"

#include <QStandardPaths>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

namespace {

// GNOME 48 and Plasma 6.3 give keys to a screen reader of this name alone.
bool doesDesktopGiveIt()
{
    return GLib::askSessionService("org.freedesktop.DBus", "/org/freedesktop/DBus", "org.freedesktop.DBus",
               "GetNameOwner", g_variant_new("(s)", "org.gnome.Orca.KeyboardMonitor"))
        != nullptr;
}

// Before, programs asked it about each key. It may be switched on without being installed.
bool doProgramsGiveIt()
{
    constexpr const char* isOn = "screen-reader-enabled";
    const auto settings = GLib::settings("org.gnome.desktop.a11y.applications", isOn);
    if (!settings || !g_settings_get_boolean(settings.get(), isOn))
        return false;
    try {
        AccessibleElements elements(200ms);
        const auto reply = elements.call({"org.a11y.atspi.Registry", "/org/a11y/atspi/registry/deviceeventcontroller"},
            "org.a11y.atspi.DeviceEventController", "GetKeystrokeListeners", "(a(souua(iisi)u(bbb)))");
        const AccessibleElements::Value listeners(g_variant_get_child_value(reply.get(), 0));
        return g_variant_n_children(listeners.get()) > 0;
    } catch (const Error<DesktopError>&) {
        return false;
    }
}

// In its laptop layout it takes Caps Lock instead.
bool doesOrcaWantIt()
{
    constexpr qint64 largestFile = 1024 * 1024;
    const QString folder = QStandardPaths::writableLocation(QStandardPaths::GenericDataLocation);
    const QString wanted = u"orcaModifierKeys"_s;
    try {
        const Json::Value file = Json::parse(Files::read(folder + "/orca/user-settings.conf"_L1, largestFile));
        const auto& settings = file.as<Json::Object>();
        const auto general = settings[u"general"_s].as<Json::Object>();
        const QString profile = general[u"startingProfile"_s].as<Json::Array>().value(1).as<QString>();
        const auto changed = settings[u"profiles"_s].as<Json::Object>()[profile].as<Json::Object>();
        const auto keys = changed.value(wanted, general[wanted]).as<Json::Array>();
        return keys.contains(Json::Value{u"Insert"_s});
    } catch (const AnyError&) { // other versions keep it elsewhere
        return true;
    }
}

}

bool InsertKey::isTaken()
{
    return (doesDesktopGiveIt() || (FocusedText::askedScreenReader() && doProgramsGiveIt())) && doesOrcaWantIt();
}

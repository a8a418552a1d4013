#include "Desktop/GnomeShortcuts.h"

#include "Background/Background.h"
#include "Background/Pause.h"
#include "Base/UserFolders.h"
#include "GLib/SessionService.h"
#include "GLib/Settings.h"
#include "System/Installation.h"
#include "Wayland/WaylandDesktop.h"

#include <QByteArrayList>
#include <QDeadlineTimer>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

namespace {

constexpr const char* altSpace = "<Alt>space";
const QByteArray ourCommand = "/org/gnome/settings-daemon/plugins/media-keys/custom-keybindings/dravlin/";

struct List {
    const char *schema, *key;
};
constexpr List commands{"org.gnome.settings-daemon.plugins.media-keys", "custom-keybindings"}; // their paths
// The first has Alt+Space from the start, and people give it to the others.
constexpr List otherHolders[] = {
    {"org.gnome.desktop.wm.keybindings", "activate-window-menu"},
    {"org.gnome.desktop.wm.keybindings", "panel-run-dialog"},
    {"org.gnome.desktop.wm.keybindings", "switch-input-source"},
    {"org.gnome.settings-daemon.plugins.media-keys", "search"},
    {"org.gnome.shell.keybindings", "toggle-application-view"},
    {"org.gnome.shell.keybindings", "toggle-overview"},
};

QByteArrayList items(const List& list)
{
    const auto settings = GLib::settings(list.schema, list.key);
    g_auto(GStrv) items = settings ? g_settings_get_strv(settings.get(), list.key) : g_new0(char*, 1);
    return {items, items + g_strv_length(items)};
}

void set(const List& list, const QByteArrayList& items)
{
    QList<const char*> texts;
    for (const QByteArray& item : items)
        texts.append(item.constData());
    texts.append(nullptr);
    if (const auto settings = GLib::settings(list.schema, list.key))
        g_settings_set_strv(settings.get(), list.key, texts.constData());
}

GLib::Owned<GSettings> command(const QByteArray& path)
{
    return GLib::settings(
        "org.gnome.settings-daemon.plugins.media-keys.custom-keybinding", "binding", path.constData());
}

bool hasAltSpace(const QByteArray& path)
{
    const auto settings = command(path);
    return settings && GLib::taken(g_settings_get_string(settings.get(), "binding")) == QLatin1StringView(altSpace);
}

// Since version 48, GNOME lists there which keys it gives to Dravlin itself.
GLib::Owned<GVariant> keysFromPortal()
{
    const QByteArray path = "/org/gnome/settings-daemon/global-shortcuts/" + UserFolders::dravlin.toUtf8() + '/';
    const auto settings =
        GLib::settings("org.gnome.settings-daemon.global-shortcuts.application", "shortcuts", path.constData());
    return GLib::Owned<GVariant>(settings ? g_settings_get_value(settings.get(), "shortcuts") : nullptr);
}

bool hasOtherHolder()
{
    return std::ranges::any_of(otherHolders, [](const List& holder) { return items(holder).contains(altSpace); });
}

// People can give the launcher another one than this.
bool isGivenByPortal()
{
    const auto keys = keysFromPortal();
    return keys && GLib::taken(g_variant_print(keys.get(), false)).contains(QLatin1StringView(altSpace));
}

}

void GnomeShortcuts::releaseAltSpace()
{
    for (const List& holder : otherHolders) {
        QByteArrayList keys = items(holder);
        if (keys.removeAll(altSpace) > 0)
            set(holder, keys);
    }
    for (const QByteArray& path : items(commands)) {
        if (hasAltSpace(path))
            g_settings_set_string(command(path).get(), "binding", "");
    }
    g_settings_sync();
    // By its next answer, the shell has heard of it. Until then it gives the key to nobody else.
    GLib::askSessionService("org.gnome.Shell", "/org/gnome/Shell", "org.freedesktop.DBus.Properties", "Get",
        g_variant_new("(ss)", "org.gnome.Shell", "OverviewActive"));
}

void GnomeShortcuts::giveAltSpace()
{
    const auto ours = command(ourCommand);
    if (!ours || isGivenByPortal())
        return;
    // A copy in the build folder makes way for an installed one, and may be gone by then.
    const QString line = u"sh -c 'exec \"$(command -v DravlinWaker || echo \"$0\")\"' "_s
        + GLib::taken(g_shell_quote((Installation::running().programFile + "Waker"_L1).toUtf8().constData()));
    g_settings_delay(ours.get()); // GNOME hears of the whole shortcut at once
    g_settings_set_string(ours.get(), "name", "Dravlin");
    g_settings_set_string(ours.get(), "command", line.toUtf8().constData());
    g_settings_set_string(ours.get(), "binding", altSpace);
    g_settings_apply(ours.get());
    QByteArrayList paths = items(commands);
    if (!paths.contains(ourCommand))
        set(commands, paths << ourCommand);
    g_settings_sync();
}

void GnomeShortcuts::renewCommand()
{
    const QByteArrayList paths = items(commands);
    // A later GNOME has ended it, and then the home folder is used on an earlier one again.
    const auto isMissed = [&] {
        return isWaylandDesktop() && !keysFromPortal() && !hasOtherHolder() && std::ranges::none_of(paths, hasAltSpace);
    };
    if ((paths.contains(ourCommand) || isMissed()) && hasAltSpace(ourCommand))
        giveAltSpace();
}

bool GnomeShortcuts::isAltSpaceOurs()
{
    if (hasOtherHolder())
        return false;
    const QByteArrayList paths = items(commands);
    const auto holder = std::ranges::find_if(paths, hasAltSpace);
    return holder == paths.end()
        ? isGivenByPortal()
        : GLib::taken(g_settings_get_string(command(*holder).get(), "command")).contains("Dravlin"_L1);
}

void GnomeShortcuts::awaitKeysFromPortal()
{
    const auto areDue = [] {
        const auto keys = keysFromPortal();
        return keys && g_variant_n_children(keys.get()) == 0;
    };
    const QDeadlineTimer patience(1s);
    while (areDue() && !patience.hasExpired() && pause(20ms, Background::quitting())) { }
}

bool GnomeShortcuts::endCommand()
{
    QByteArrayList paths = items(commands);
    if (!paths.removeOne(ourCommand) || !hasAltSpace(ourCommand) || !isGivenByPortal())
        return false;
    set(commands, paths);
    g_settings_sync();
    return true;
}

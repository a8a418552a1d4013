#include "Desktop/LauncherKey.h"

#include "Background/Background.h"
#include "Background/Pause.h"
#include "Desktop/GlobalHotKeys.h"
#include "Desktop/GnomeShortcuts.h"
#include "Desktop/KdeShortcuts.h"
#include "Desktop/ShortcutPortal.h"
#include "GLib/SessionService.h"
#include "Processes/ChildProgram.h"
#include "System/CurrentDesktop.h"
#include "Wayland/WaylandDesktop.h"
#include "X11/KeptConnection.h"

#include <QDeadlineTimer>
#include <QDir>
#include <QStandardPaths>

using namespace Qt::StringLiterals;

namespace {

void releaseOnXfce()
{
    for (const char* const holder : {"/xfwm4/custom/<Alt>space", "/commands/custom/<Alt>space"}) {
        GLib::askSessionService("org.xfce.Xfconf", "/org/xfce/Xfconf", "org.xfce.Xfconf", "ResetProperty",
            g_variant_new("(ssb)", "xfce4-keyboard-shortcuts", holder, true));
    }
}

constexpr QLatin1StringView keysOfOpenbox{"lxhotkey"}; // LXDE's tool for them

// It leaves the window menu without a key, and in its list.
void releaseInOpenbox()
{
    // Its file stands there. The tool makes that, but not the folder, which only LXDE makes at login.
    QDir(QStandardPaths::writableLocation(QStandardPaths::GenericConfigLocation)).mkpath(u"openbox"_s);
    const QStringList windowMenu{u"global"_s, u"ShowMenu:menu=client-menu"_s, QString()};
    try {
        ChildProgram{.program = keysOfOpenbox, .arguments = windowMenu, .timeLimit = std::chrono::seconds(10)}.run();
    } catch (const Error<ChildProgramError>& error) { // the user is told that the key isn't free
        qWarning("Openbox keeps Alt+Space: %s", error.what());
    }
}

struct Desktop {
    QLatin1StringView name;
    void (*release)();
    void (*give)() = nullptr; // on Wayland, where Dravlin can't take it by itself
    bool (*isOurs)() = nullptr; // since it was given so
};

constexpr Desktop desktops[] = {
    {"GNOME"_L1, GnomeShortcuts::releaseAltSpace, GnomeShortcuts::giveAltSpace, GnomeShortcuts::isAltSpaceOurs},
    {"KDE"_L1, KdeShortcuts::releaseAltSpace, KdeShortcuts::giveAltSpace, KdeShortcuts::isAltSpaceOurs},
    {"LXDE"_L1, releaseInOpenbox},
    {"XFCE"_L1, releaseOnXfce},
};

QByteArray windowManager()
{
    try {
        const X11::KeptConnection server;
        const auto manager = server->number(server->root(), "_NET_SUPPORTING_WM_CHECK");
        return manager ? server->property(*manager, "_NET_WM_NAME") : QByteArray();
    } catch (const Error<DesktopError>&) {
        return {};
    }
}

// LXQt has none of its own. Debian's has that of Xfce, with its keys in the same place, and many people choose Openbox.
bool hasWindowManagerOf(QLatin1StringView desktop)
{
    if (desktop == "LXDE"_L1)
        return windowManager() == "Openbox" && !QStandardPaths::findExecutable(keysOfOpenbox).isEmpty();
    return desktop == "XFCE"_L1 && windowManager() == "Xfwm4";
}

const Desktop* desktop()
{
    const auto isPresent = [](QLatin1StringView name) { return isDesktop(name) || hasWindowManagerOf(name); };
    const auto* const found = std::ranges::find_if(desktops, isPresent, &Desktop::name);
    return found == std::end(desktops) || (isWaylandDesktop() && !found->give) ? nullptr : found;
}

}

LauncherKey& LauncherKey::shared()
{
    static LauncherKey key;
    return key;
}

bool LauncherKey::canBeTaken() { return desktop(); }

QString LauncherKey::hindrance(std::chrono::milliseconds patience)
{
    const bool isWayland = isWaylandDesktop();
    if (isWayland)
        ShortcutPortal::answer(patience);
    if (!isWayland && !GlobalHotKeys::isAltSpaceTaken())
        return {};
    const Desktop* const holder = desktop();
    if (holder && holder->isOurs && holder->isOurs()) // what GNOME was given on Wayland works on X11, too
        return {};
    if (holder)
        return u"Your desktop still keeps Alt+Space from the Launcher."_s;
    return isWayland
        ? u"Let a key of your desktop run Dravlin: that opens the Launcher. You can add one in the desktop's "
          "settings or its configuration file."_s
        : u"Alt+Space belongs to another program. In your desktop's keyboard settings, free it and start Dravlin once "
          "more, or let another key run Dravlin."_s;
}

void LauncherKey::take()
{
    using namespace std::chrono_literals;
    const auto release = [](std::stop_token) { desktop()->release(); };
    const auto give = [this](std::stop_token) {
        const std::stop_token quitting = Background::quitting();
        if (isWaylandDesktop()) {
            ShortcutPortal::answer(24h); // it may ask the user
            if (!quitting.stop_requested())
                desktop()->give();
        } else {
            const QDeadlineTimer patience(2s); // nobody is told when the key can be had
            while (GlobalHotKeys::isAltSpaceTaken() && !patience.hasExpired() && pause(50ms, quitting))
                Q_EMIT perhapsFree();
        }
    };
    const auto tell = [this](std::future<void>) { Q_EMIT settled(); };
    const auto goOn = [this, give, tell](std::future<void>) {
        Q_EMIT perhapsFree();
        Background::run(this, Background::Kind::longWait, give, tell).letFinish();
    };
    Background::run(this, Background::Kind::longWait, release, goOn).letFinish();
}

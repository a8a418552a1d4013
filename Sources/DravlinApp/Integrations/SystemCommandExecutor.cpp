#include "Integrations/SystemCommandExecutor.h"

#include "Applications/Launch.h"
#include "Base/Reason.h"
#include "Media/SoundVolume.h"
#include "System/MountedDisks.h"
#include "System/Power.h"
#include "Wayland/WaylandDesktop.h"

#include <QCoreApplication>
#include <QDir>
#include <QStandardPaths>

using namespace Qt::StringLiterals;
using SystemCommandExecutor::Outcome;

namespace {

struct Folder {
    QLatin1StringView command, name;
    QStandardPaths::StandardLocation location;
};
constexpr Folder folders[] = {
    {"system.open-downloads"_L1, "Downloads"_L1, QStandardPaths::DownloadLocation},
    {"system.open-documents"_L1, "Documents"_L1, QStandardPaths::DocumentsLocation},
    {"system.open-desktop"_L1, "Desktop"_L1, QStandardPaths::DesktopLocation},
};

struct Service {
    QLatin1StringView command;
    bool (*run)();
    QLatin1StringView success, failure = "System command failed."_L1;
};
constexpr int volumeStep = 10;
constexpr Service services[] = {
    {"system.volume-up"_L1, [] { return SoundVolume::change(volumeStep); }, "Volume increased"_L1},
    {"system.volume-down"_L1, [] { return SoundVolume::change(-volumeStep); }, "Volume decreased"_L1},
    {"system.toggle-mute"_L1, SoundVolume::toggleMute, "Mute toggled"_L1},
    {"system.display-sleep"_L1, Power::turnDisplaysOff, "Displays sleeping"_L1},
    {"system.sleep"_L1, Power::suspend, "Sleep requested"_L1},
    {"system.lock-screen"_L1, Power::lockScreen, "Screen locked"_L1, "Lock Screen is unavailable on this desktop."_L1},
};

Outcome openDirectory(const Folder& folder)
{
    const QString path = QStandardPaths::writableLocation(folder.location);
    const QString notLocated = "Could not locate "_L1 + folder.name + u'.';
    if (!MountedDisks().answersAt(path))
        return {false, notLocated + " Its disk doesn’t answer."_L1};
    if (!QDir().mkpath(path))
        return {false, notLocated + u" There is no folder at %1, and none can be made."_s.arg(path)};
    try {
        Launch::file(path);
        return {true, "Opened "_L1 + folder.name};
    } catch (const Error<LaunchError>& error) {
        qWarning("A folder wasn't opened: %s", qUtf8Printable(error.name()));
        return {false, withReason("Could not open "_L1 + folder.name + u'.', error)};
    }
}

Outcome hideOtherApplications(const std::optional<ApplicationWindow>& kept)
{
    bool hasHidden = false;
    for (const ApplicationWindow& window : ApplicationWindows::all()) {
        const bool isKept = kept && window.applicationIdentifier == kept->applicationIdentifier;
        if (isKept || window.processID == QCoreApplication::applicationPid())
            continue;
        hasHidden |= ApplicationWindows::isOnScreen(window);
        ApplicationWindows::minimize(window);
    }
    if (!hasHidden && isWaylandDesktop())
        return {false, u"Nothing was hidden. On this desktop, Dravlin can hide X11 programs alone."_s};
    return {true, u"Other applications hidden"_s};
}

}

Outcome SystemCommandExecutor::execute(
    const QString& identifier, const std::optional<ApplicationWindow>& previousWindow)
{
    for (const Folder& folder : folders) {
        if (identifier == folder.command)
            return openDirectory(folder);
    }
    if (identifier == "system.hide-others"_L1)
        return hideOtherApplications(previousWindow);
    for (const Service& service : services) {
        if (identifier == service.command)
            return service.run() ? Outcome{true, service.success} : Outcome{false, service.failure};
    }
    return {false, u"This system command is not implemented."_s};
}

#include "Actions/Attempt.h"
#include "Actions/CommandTables.h"
#include "Actions/LauncherContext.h"
#include "Integrations/SystemCommandExecutor.h"
#include "Look/Repeats.h"

using namespace Qt::StringLiterals;

namespace {

// After these the user wants to see the desktop, or nothing.
constexpr QLatin1StringView hidingCommands[] = {"system.lock-screen"_L1, "system.sleep"_L1, "system.display-sleep"_L1,
    "system.open-downloads"_L1, "system.open-documents"_L1, "system.open-desktop"_L1, "system.hide-others"_L1};

void runSystemCommand(LauncherContext& launcher, const CommandRequest& request)
{
    using SystemCommandExecutor::Outcome;
    const QString& id = request.command.id.rawValue;
    if (id.startsWith("system.volume-"_L1))
        allowRepeats();
    const auto execute = [id, previous = launcher.previousWindow()] {
        return SystemCommandExecutor::execute(id, previous);
    };
    const Errand errand = launcher.errand();
    const auto report = [errand, id](const Outcome& outcome) {
        if (!outcome.isSuccess)
            return errand.tell(outcome.message);
        errand.mention(outcome.message);
        if (std::ranges::find(hidingCommands, id) != std::end(hidingCommands))
            errand.hide();
    };
    attempt(errand, u"System command failed."_s, execute, report);
}

}

CommandTable systemCommands()
{
    return {
        {"system.lock-screen"_L1, runSystemCommand, "Lock Screen", "Lock the current macOS session", "lock.display",
            "system, lock, screen, security", "lock mac"},
        {"system.sleep"_L1, runSystemCommand, "Sleep Mac", "Put this Mac to sleep", "moon.zzz", "system, sleep, power",
            "sleep"},
        {"system.display-sleep"_L1, runSystemCommand, "Sleep Displays", "Turn displays off without sleeping the Mac",
            "display.trianglebadge.exclamationmark", "system, display, screen, sleep", "display sleep, screen off"},
        {"system.volume-up"_L1, runSystemCommand, "Volume Up", "Increase output volume by 10%", "speaker.wave.3",
            "system, audio, sound, volume", "louder"},
        {"system.volume-down"_L1, runSystemCommand, "Volume Down", "Decrease output volume by 10%", "speaker.wave.1",
            "system, audio, sound, volume", "quieter"},
        {"system.toggle-mute"_L1, runSystemCommand, "Toggle Mute", "Toggle output audio mute", "speaker.slash",
            "system, audio, sound, mute", "mute, unmute"},
        {"system.hide-others"_L1, runSystemCommand, "Hide Other Applications",
            "Keep the current app visible and hide the rest", "rectangle.on.rectangle.slash",
            "system, apps, hide, focus", "hide others"},
        {"system.open-downloads"_L1, runSystemCommand, "Open Downloads", {}, "arrow.down.circle",
            "system, finder, folder, downloads", "downloads", {"open", "Open"}},
        {"system.open-documents"_L1, runSystemCommand, "Open Documents", {}, "doc", "system, finder, folder, documents",
            "documents", {"open", "Open"}},
        {"system.open-desktop"_L1, runSystemCommand, "Open Desktop", {}, "desktopcomputer",
            "system, finder, folder, desktop", "desktop", {"open", "Open"}},
        {"system."_L1, runSystemCommand}, // which says that there is no such command
    };
}

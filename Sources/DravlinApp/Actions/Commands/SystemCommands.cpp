#include "Actions/Attempt.h"
#include "Actions/CommandTables.h"
#include "Integrations/SystemCommandExecutor.h"

using namespace Qt::StringLiterals;

namespace {

// After these the user wants to see the desktop, or nothing. Another press on the volume may follow the first.
constexpr QLatin1StringView hidingCommands[] = {"system.lock-screen"_L1, "system.sleep"_L1, "system.display-sleep"_L1,
    "system.open-downloads"_L1, "system.open-documents"_L1, "system.open-desktop"_L1, "system.hide-others"_L1};

void runSystemCommand(LauncherContext& launcher, const CommandRequest& request)
{
    using SystemCommandExecutor::Outcome;
    const QString& id = request.command.id.rawValue;
    const auto execute = [id, previous = launcher.previousWindow()] {
        return SystemCommandExecutor::execute(id, previous);
    };
    const auto report = [&launcher, id, asked = launcher.model().occasion()](const Outcome& outcome) {
        if (!outcome.isSuccess)
            return launcher.model().sendWord(outcome.message);
        launcher.model().setStatusMessage(outcome.message);
        const bool hides = std::ranges::find(hidingCommands, id) != std::end(hidingCommands);
        if (hides && !asked.isOver())
            launcher.hide();
    };
    attempt(launcher, u"System command failed."_s, execute, report);
}

}

CommandTable systemCommands()
{
    return {
        {"system."_L1, runSystemCommand},
    };
}

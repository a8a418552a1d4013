#include "Actions/CommandTables.h"

#include "Editors/ArchiveTransfer.h"

using namespace Qt::StringLiterals;

namespace {

template <void (ArchiveTransfer::*start)() const>
void transfer(LauncherContext& launcher, const CommandRequest&)
{
    const auto say = [&launcher, asked = launcher.model().occasion()](const QString& message) {
        if (asked.isOver()) // the launcher would take the keyboard from what the user does by now
            launcher.model().sendWord(message);
        else
            launcher.say(message);
    };
    (ArchiveTransfer{launcher.model(), launcher.window(), say}.*start)();
}

}

CommandTable archiveCommands()
{
    return {
        {"workspace.export"_L1, transfer<&ArchiveTransfer::exportUserData>},
        {"workspace.import"_L1, transfer<&ArchiveTransfer::importUserData>},
        {"productivity.export"_L1, transfer<&ArchiveTransfer::exportProductivity>},
        {"productivity.import"_L1, transfer<&ArchiveTransfer::importProductivity>},
    };
}

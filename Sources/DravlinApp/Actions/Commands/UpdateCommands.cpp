#include "Actions/CommandTables.h"

#include "UpdateCenter/UpdateCheckController.h"

using namespace Qt::StringLiterals;

namespace {

void openUpdateCenter(LauncherContext& launcher, const CommandRequest&)
{
    launcher.prepareForDedicatedToolWindow();
    launcher.kept<UpdateCheckController>("updates"_L1).show();
    launcher.errand().mention(u"Update Center opened — no network request until Check for Updates"_s);
}

}

CommandTable updateCommands()
{
    return {
        {"updates.open"_L1, openUpdateCenter, "Check for Updates", "Open the explicit verified Dravlin Update Center",
            "arrow.triangle.2.circlepath", "update, updates, upgrade, version, release",
            "check updates, update dravlin, new version", {"open", "Open"}},
    };
}

#include "Actions/CommandTables.h"

using namespace Qt::StringLiterals;

namespace {

void withoutStore(LauncherContext& launcher, const CommandRequest&)
{
    launcher.say(u"Window layout storage is unavailable."_s);
}

}

CommandTable windowCommands()
{
    return {
        {"window.next-display"_L1, notAvailableYet},
        {"window.previous-display"_L1, notAvailableYet},
        {"window.undo"_L1, notAvailableYet},
        {"window.save-layout"_L1, withoutStore},
        {"window."_L1, notAvailableYet},
    };
}

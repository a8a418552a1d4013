#include "Actions/CommandTables.h"

using namespace Qt::StringLiterals;

namespace {

void withoutStore(LauncherContext& launcher, const CommandRequest&)
{
    launcher.say(u"Productivity storage is unavailable."_s);
}

}

CommandTable productivityCommands()
{
    return {
        {"productivity.add-quicklink"_L1, withoutStore},
        {"productivity.add-snippet"_L1, withoutStore},
        {"productivity.export"_L1, withoutStore},
        {"productivity.import"_L1, withoutStore},
    };
}

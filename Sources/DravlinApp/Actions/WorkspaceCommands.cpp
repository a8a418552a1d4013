#include "Actions/CommandTables.h"

using namespace Qt::StringLiterals;

CommandTable workspaceCommands()
{
    return {
        {"notes.add"_L1, [](auto& launcher, auto&) { launcher.say(u"Notes storage is unavailable."_s); }},
        {"workspace.export"_L1, [](auto& launcher, auto&) { launcher.say(u"User-data export is unavailable."_s); }},
        {"workspace.import"_L1, [](auto& launcher, auto&) { launcher.say(u"User-data import is unavailable."_s); }},
    };
}

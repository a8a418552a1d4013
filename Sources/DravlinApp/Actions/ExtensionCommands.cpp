#include "Actions/CommandTables.h"

using namespace Qt::StringLiterals;

namespace {

void withoutCatalogs(LauncherContext& launcher, const CommandRequest&)
{
    launcher.say(u"Extension support is unavailable."_s);
}

}

CommandTable extensionCommands()
{
    return {
        {"extensions.manage"_L1, [](auto& launcher, auto&) { launcher.say(u"Extensions are unavailable."_s); }},
        {"extensions.open-folder"_L1, notAvailableYet},
        {"extensions.reload"_L1, withoutCatalogs},
        {"extensions.clear-quarantine"_L1, withoutCatalogs},
        {"extension."_L1, [](auto& launcher, auto&) { launcher.say(u"Extension host is unavailable."_s); }},
        {"sdk."_L1, [](auto& launcher, auto&) { launcher.say(u"SDK extension host is unavailable."_s); }},
    };
}

#include "Actions/CommandTables.h"

using namespace Qt::StringLiterals;

namespace {

void withoutStore(LauncherContext& launcher, const CommandRequest&)
{
    launcher.say(u"Workflow storage is unavailable."_s);
}

}

CommandTable workflowCommands()
{
    return {
        {"workflow.manage"_L1, withoutStore},
        {"workflow.cancel"_L1, [](auto& launcher, auto&) { launcher.say(u"No workflow is currently running."_s); }},
        {"workflow.run."_L1, withoutStore},
    };
}

#include "Actions/CommandTables.h"

using namespace Qt::StringLiterals;

namespace {

void withoutAI(LauncherContext& launcher, const CommandRequest&)
{
    launcher.say(u"AI is unavailable. Configure an AI provider first."_s);
}

void withoutProviders(LauncherContext& launcher, const CommandRequest&)
{
    launcher.say(u"AI provider settings are unavailable."_s);
}

}

CommandTable aiCommands()
{
    return {
        {"ai.configure-providers"_L1, withoutProviders},
        {"ai.ask"_L1, withoutAI},
        {"ai.chat"_L1, withoutAI},
        {"ai.agent"_L1, withoutAI},
        {"ai.translate"_L1, withoutAI},
        {"ai.dictate"_L1, notAvailableYet},
        {"ai.screen-context"_L1, notAvailableYet},
    };
}

#include "Actions/CommandDispatch.h"

#include "DravlinApp/Actions/TestLauncher.h"

using namespace Qt::StringLiterals;

TEST(CommandDispatchTests, saysWhyItCannotRunACommand)
{
    const std::pair<QString, QString> cases[] = {
        {u"ai.chat"_s, u"AI is unavailable. Configure an AI provider first."_s},
        {u"workflow.run.morning"_s, u"Workflow storage is unavailable."_s},
        {u"window.save-layout"_s, u"Window layout storage is unavailable."_s}, // not what its family does
        {u"extensions.reload"_s, u"Extension support is unavailable."_s},
        {u"extension.hello"_s, u"Extension host is unavailable."_s},
        {u"sdk.hello"_s, u"SDK extension host is unavailable."_s},
        {u"workflow.run."_s, u"Workflow command is invalid."_s},
        {u"system.dance"_s, u"This system command is not implemented."_s},
        {u"window.sideways"_s, u"This action is not available yet."_s},
        {u"ai.chatter"_s, u"This action is not available yet."_s},
        {u""_s, u"This action is not available yet."_s},
    };
    TestLauncher launcher;
    for (const auto& [id, message] : cases) {
        performCommand(launcher, CommandID{id});
        EXPECT_TRUE(launcher.says(message)) << id.toStdString();
    }
}

#include "DravlinAI/AITesting.h"
#include "SelfChecks/Modes.h"

using namespace Qt::StringLiterals;

TEST(AIAcceptanceTests, failWithAServerThatHasOneAnswerForAll)
{
    struct Case {
        const SelfCheckMode& mode;
        QString answer;
        std::string expected;
    };
    const Case cases[] = {
        {aiLocalModelAcceptance, u"local-fixture-ok\n"_s, "wrongResponse"},
        {aiLocalModelAcceptance, u"local-fixture-ok"_s, "redirectFollowed"},
        {m7AIExperienceAcceptance, u"ask-ok"_s, "wrongChatResponse"},
        {m7AdvancedContextAcceptance, u"translation-ok"_s, "wrongScreenResponse"},
    };
    for (const Case& entry : cases) {
        const TestServer server(ModelServer::saying(entry.answer));
        const auto run = std::get<SelfCheckMode::RunWithArgument>(entry.mode.run);
        EXPECT_EQ(outcomeOf([&] { run(server.address().text()); }), entry.expected);
    }
}

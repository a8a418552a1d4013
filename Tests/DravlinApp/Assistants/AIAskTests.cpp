#include "DravlinApp/Assistants/AssistantTesting.h"
#include "Panel/LauncherPanelController.h"

using namespace Qt::StringLiterals;
using AIAskTests = AssistantTesting;

TEST_F(AIAskTests, sendsWhatTheFormWasGiven)
{
    addLocal(server);
    for (const QString& question : {u" "_s, u" Why? "_s}) {
        run(u"ai.ask"_s);
        run(u"ai.ask"_s);
        EXPECT_EQ(OpenDialog::titles(), QStringList{u"Ask AI"_s});
        const OpenDialog form(u"Ask AI"_s);
        form.fill(u"Ask a question"_s, question);
        form.press(u"Ask"_s);
    }
    const OpenDialog answer(u"AI Response"_s);
    EXPECT_EQ(answer.text(), u"Model: small"_s);
    EXPECT_EQ(answer.value(u"Response"_s), u"Answer 1"_s);
    EXPECT_TRUE(launcher.says(u"AI response received"_s));
    EXPECT_EQ(ModelServer::messagesOf(server.requests().at(0)), QStringList{u"user: Why?"_s});
}

TEST_F(AIAskTests, showsEachAnswerWhateverThePanelDoes)
{
    addLocal(server);
    LauncherPanelController panel(launcher.services());
    CommandRequest request{{}, u"Why?"_s};
    request.command.id = {u"ai.ask"_s};
    performCommand(panel, request);
    performCommand(panel, request);
    const QStringList both(2, u"AI Response"_s);
    ASSERT_TRUE(QTest::qWaitFor([&] { return OpenDialog::titles() == both; }, 30'000));
    panel.show();
    EXPECT_EQ(panel.model().statusMessage(), u"AI response received"_s);
    panel.hide();
    EXPECT_EQ(OpenDialog::titles(), both);
}

TEST_F(AIAskTests, tellsOfALateFailureWhenThePanelIsShownNext)
{
    LauncherPanelController panel(launcher.services());
    CommandRequest request{{}, u"Why?"_s};
    request.command.id = {u"ai.ask"_s};
    const auto fails = [&](const QString& sentence, bool comesAtOnce) {
        performCommand(panel, request);
        ASSERT_TRUE(QTest::qWaitFor([&] { return panel.model().statusMessage() == sentence; }, 30'000));
        EXPECT_EQ(panel.window().isVisible(), comesAtOnce);
        if (!comesAtOnce)
            panel.show();
        ASSERT_TRUE(QTest::qWaitFor([&] { return !panel.model().isLoading(); }, 30'000));
        EXPECT_EQ(panel.model().statusMessage(), sentence);
        panel.hide();
        panel.show();
        EXPECT_EQ(panel.model().statusMessage(), std::nullopt);
    };
    fails(u"No ready AI provider. Open AI Providers to configure one."_s, true);
    addLocal(server);
    status = 500;
    fails(u"AI request failed safely. Check provider settings and try again."_s, false);
}

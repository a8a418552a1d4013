#include "DravlinApp/Assistants/AssistantTesting.h"
#include "Look/Windows.h"
#include "Panel/LauncherPanelController.h"

using namespace Qt::StringLiterals;

namespace {

class AIAskTests : public AssistantTesting {
protected:
    static bool answers(const OpenDialog& window, const QString& text)
    {
        return QTest::qWaitFor([&] { return window.value(u"Response"_s) == text; }, 30'000);
    }
};

}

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
    EXPECT_TRUE(answers(OpenDialog(u"AI Response"_s), u"Answer 1"_s));
    EXPECT_TRUE(launcher.says(u"AI response received"_s));
    EXPECT_EQ(ModelServer::messagesOf(server.requests().at(0)), QStringList{u"user: Why?"_s});
}

TEST_F(AIAskTests, showsAtOnceThatAnAnswerIsAwaitedWhateverThePanelDoes)
{
    addLocal(server);
    isHoldingBack = true;
    LauncherPanelController panel(launcher.services());
    CommandRequest request{{}, u"Why?"_s};
    request.command.id = {u"ai.ask"_s};
    performCommand(panel, request);
    performCommand(panel, request);
    const QStringList both(2, u"AI Response"_s);
    EXPECT_EQ(OpenDialog::titles(), both);
    const OpenDialog first(u"AI Response"_s);
    EXPECT_EQ(first.value(u"Question"_s), u"Why?"_s);
    EXPECT_ANY_THROW(first.press(u"Copy"_s));
    EXPECT_NE(first.window().focusWidget()->accessibleName(), u"Response"_s);
    panel.show();
    panel.hide();
    EXPECT_EQ(OpenDialog::titles(), both);

    ASSERT_TRUE(isAsked(2));
    first.cancel();
    EXPECT_TRUE(QTest::qWaitFor([&] { return hangUps == 1; }, 30'000));
    isHoldingBack = false;
    const OpenDialog second(u"AI Response"_s);
    EXPECT_TRUE(QTest::qWaitFor([&] { return second.value(u"Response"_s).startsWith("Answer"_L1); }, 30'000));
    EXPECT_EQ(second.window().focusWidget()->accessibleName(), u"Response"_s); // a screen reader reads it then
}

TEST_F(AIAskTests, leavesWordForWhoeverIsInAnotherWindow)
{
    addLocal(server);
    isHoldingBack = true;
    run(u"ai.ask"_s, u"Why?"_s);
    QWidget calendar;
    presentWindow(calendar);
    ASSERT_TRUE(QTest::qWaitForWindowActive(&calendar));
    launcher.hide();
    isHoldingBack = false;
    ASSERT_TRUE(launcher.says(u"AI response received"_s));
    launcher.show();
    EXPECT_TRUE(launcher.says(u"AI response received"_s));
}

TEST_F(AIAskTests, keepsAQuestionUntilItIsAnswered)
{
    const auto nextForm = [&] {
        run(u"ai.ask"_s);
        return OpenDialog(u"Ask AI"_s);
    };
    OpenDialog form = nextForm();
    form.fill(u"Ask a question"_s, u"Why"_s);
    form.cancel();
    form = nextForm();
    EXPECT_EQ(form.value(u"Ask a question"_s), u"Why"_s);
    form.press(u"Ask"_s);
    EXPECT_TRUE(launcher.says(u"No ready AI provider. Open AI Providers to configure one."_s));

    addLocal(server);
    status = 500;
    const OpenDialog window(u"AI Response"_s);
    window.fill(u"Question"_s, u"Why?"_s.repeated(30'000));
    window.press(u"Ask"_s);
    EXPECT_TRUE(launcher.says(u"The question is too long for the AI. Shorten it and try again."_s));
    window.fill(u"Question"_s, u"Why not?"_s);
    window.press(u"Ask"_s);
    EXPECT_TRUE(launcher.says(
        u"AI request failed safely. Check provider settings and try again. The server returned HTTP 500."_s));
    status = 503;
    window.press(u"Ask"_s);
    EXPECT_TRUE(
        launcher.says(u"AI request failed safely. The server isn’t ready. It may still be loading the model: try "
                      "again in a moment."_s));
    window.cancel();
    form = nextForm();
    EXPECT_EQ(form.value(u"Ask a question"_s), u"Why not?"_s);

    status = 200;
    form.press(u"Ask"_s);
    const OpenDialog answered(u"AI Response"_s);
    ASSERT_TRUE(answers(answered, u"Answer 3"_s));
    answered.cancel();
    EXPECT_EQ(nextForm().value(u"Ask a question"_s), QString());
}

#include "Assistants/AIConversationController.h"
#include "DravlinApp/Assistants/AssistantTesting.h"

#include <QScrollBar>

using namespace Qt::StringLiterals;

namespace {

class AIConversationTests : public AssistantTesting {
protected:
    static QLineEdit& input(const OpenPage& chat) { return chat.search(); }
    static QString transcript(const OpenPage& chat) { return chat.page().findChild<TextWell*>()->text(); }
    static void send(const OpenPage& chat, const QString& text)
    {
        input(chat).setText(text);
        QTest::keyClick(&input(chat), Qt::Key_Return);
    }
};

}

TEST_F(AIConversationTests, keepsAnAnswerThatComesWhileItIsClosed)
{
    addLocal(server);
    run(u"ai.chat"_s);
    EXPECT_TRUE(launcher.says(u"AI Chat opened"_s));
    const OpenPage chat(u"AI Chat"_s);
    send(chat, u"  "_s);
    send(chat, u" <b>Hi</b> "_s);
    ASSERT_TRUE(chat.says(u"Response received"_s));

    isHoldingBack = true;
    send(chat, u"More"_s);
    EXPECT_TRUE(chat.says(u"Waiting for response…"_s));
    EXPECT_FALSE(input(chat).isEnabled() || chat.button(u"Clear"_s).isEnabled());
    chat.page().close();
    isHoldingBack = false;
    ASSERT_TRUE(chat.says(u"Response received"_s));
    run(u"ai.chat"_s);
    EXPECT_TRUE(chat.page().isVisible());
    EXPECT_EQ(chat.page().focusWidget(), &input(chat));
    EXPECT_EQ(transcript(chat), u"You\n<b>Hi</b>\n\nAI\nAnswer 1\n\nYou\nMore\n\nAI\nAnswer 2"_s);
    EXPECT_EQ(ModelServer::messagesOf(server.requests().last()),
        (QStringList{u"user: <b>Hi</b>"_s, u"assistant: Answer 1"_s, u"user: More"_s}));
}

TEST_F(AIConversationTests, offersTheMessageOfAFailedRequestOnceMore)
{
    run(u"ai.chat"_s);
    const OpenPage chat(u"AI Chat"_s);
    send(chat, u"One"_s);
    EXPECT_TRUE(chat.says(u"No ready AI provider. Configure one in AI Providers."_s));
    send(chat, u"One"_s.repeated(40'000));
    EXPECT_TRUE(chat.says(u"The question is too long for the AI. Shorten it and try again."_s));
    addLocal(server);
    status = 401;
    send(chat, u"Two"_s);
    EXPECT_TRUE(chat.says(
        u"AI request failed safely. Check provider settings and try again.\nThe server asks for a valid key."_s));
    EXPECT_EQ(transcript(chat), u"You\nOne\n\nYou\nTwo"_s);

    status = 200;
    QTest::keyClick(&input(chat), Qt::Key_Return);
    EXPECT_TRUE(chat.says(u"Response received"_s));
    EXPECT_EQ(transcript(chat), u"You\nOne\n\nYou\nTwo\n\nAI\nAnswer 2"_s);
    send(chat, u"Three"_s);
    EXPECT_TRUE(isAsked(3));
    EXPECT_EQ(ModelServer::messagesOf(server.requests().last()),
        (QStringList{u"user: Two"_s, u"assistant: Answer 2"_s, u"user: Three"_s}));
}

TEST_F(AIConversationTests, stopsAtItsLimitUntilItIsCleared)
{
    run(u"ai.chat"_s);
    const OpenPage chat(u"AI Chat"_s);
    send(chat, u"Unanswered"_s);
    ASSERT_TRUE(QTest::qWaitFor([&] { return input(chat).isEnabled(); }, 30'000));
    addLocal(server);
    for (int turn = 0; turn < 24; ++turn) {
        send(chat, u"More"_s);
        ASSERT_TRUE(chat.says(u"Response received"_s));
    }
    EXPECT_TRUE(transcript(chat).startsWith("You\nMore\n\nAI\nAnswer 1\n"_L1)) << "the oldest of 49 has gone";

    send(chat, u"Too much"_s);
    EXPECT_TRUE(chat.says(u"Conversation limit reached. Clear the chat to continue."_s));
    EXPECT_EQ(input(chat).text(), u"Too much"_s);
    EXPECT_TRUE(transcript(chat).endsWith("Answer 24"_L1));
    const QScrollBar& place = *chat.page().findChild<TextWell*>()->verticalScrollBar();
    EXPECT_EQ(place.value(), place.maximum());
    QTest::keyClick(&input(chat), Qt::Key_PageUp);
    EXPECT_LT(place.value(), place.maximum());
    chat.button(u"Clear"_s).click();
    QTest::keyClick(&input(chat), Qt::Key_Return);
    ASSERT_TRUE(chat.says(u"Response received"_s));
    EXPECT_EQ(transcript(chat), u"You\nToo much\n\nAI\nAnswer 25"_s);
    input(chat).setText(u"Never mind"_s);
    chat.button(u"Clear"_s).click();
    EXPECT_EQ(input(chat).text(), QString());
}

TEST_F(AIConversationTests, plansApartFromTheChat)
{
    addLocal(server);
    run(u"ai.chat"_s);
    run(u"ai.agent"_s);
    const OpenPage planner(u"AI Agent Planner"_s);
    for (const QString& goal : {u"Move"_s, u"Sooner"_s}) {
        send(planner, goal);
        ASSERT_TRUE(planner.says(u"Plan ready — no actions were executed"_s));
    }
    EXPECT_EQ(ModelServer::messagesOf(server.requests().last()).mid(1),
        (QStringList{u"user: Move"_s, u"assistant: Answer 1"_s, u"user: Sooner"_s}));
    EXPECT_TRUE(transcript(planner).endsWith("Planner\nAnswer 2"_L1));
    EXPECT_EQ(transcript(OpenPage(u"AI Chat"_s)), QString());

    send(planner, u"Goal"_s.repeated(24'500)); // a chat would have room for it
    EXPECT_TRUE(planner.says(u"The question is too long for the AI. Shorten it and try again."_s));
    EXPECT_TRUE(transcript(planner).endsWith("Planner\nAnswer 2"_L1));
}

TEST_F(AIConversationTests, dropsTheAnswerToAConversationThatWasReset)
{
    addLocal(server);
    AIConversationController controller(execution, AIConversationController::Mode::chat);
    isHoldingBack = true;
    controller.show({.initialPrompt = u"Old"_s, .autoSend = true});
    ASSERT_TRUE(isAsked(1));
    controller.show({.initialPrompt = u"New"_s, .autoSend = true, .reset = true});
    ASSERT_TRUE(QTest::qWaitFor([&] { return hangUps == 1; }, 30'000));
    isHoldingBack = false;
    ASSERT_TRUE(OpenPage(u"AI Chat"_s).says(u"Response received"_s));
    EXPECT_EQ(transcript(OpenPage(u"AI Chat"_s)), u"You\nNew\n\nAI\nAnswer 2"_s);
}

#include "DravlinAI/AITesting.h"

using namespace Qt::StringLiterals;

namespace {

// There is no keyring here.
class AIExecutionCoordinatorTests : public AITesting {
protected:
    const TestServer server{ModelServer::saying(u"Hello"_s)};
    const QList<AIChatMessage> greeting = {{AIChatRole::user, u"Hi"_s}};
};

}

TEST_F(AIExecutionCoordinatorTests, takesTheDefaultOrElseTheFirstThatIsReadyAndAble)
{
    EXPECT_EQ(outcomeOf([&] { execution->ask(u"Hi"_s); }), "noReadyProvider");
    store->upsert(remoteProvider(u"keyless"_s));
    for (const QString& id : {u"off"_s, u"first"_s, u"second"_s, u"mute"_s})
        addLocal(server, id);
    store->disable({u"off"_s});
    store->upsert(with(store->snapshot().providers.last(), &AIProviderConfiguration::capabilities,
        std::set{AIProviderCapability::textGeneration}));

    struct Case {
        QString id, asked, chatted;
        std::string ifNamed;
    };
    const Case cases[] = {
        {u"second"_s, u"second"_s, u"second"_s, "fine"},
        {u"keyless"_s, u"first"_s, u"first"_s, "providerNotReady"},
        {u"off"_s, u"first"_s, u"first"_s, "providerNotReady"},
        {u"mute"_s, u"mute"_s, u"first"_s, "unsupportedCapability"},
    };
    for (const Case& entry : cases) {
        SCOPED_TRACE(entry.id.toStdString());
        providers->setDefaultProvider(AIProviderID{entry.id});
        EXPECT_EQ(execution->ask(u"Hi"_s).providerID.rawValue, entry.asked);
        EXPECT_EQ(execution->chat(greeting).providerID.rawValue, entry.chatted);
        EXPECT_EQ(outcomeOf([&] { execution->chat(greeting, AIProviderID{entry.id}); }), entry.ifNamed);
    }
    EXPECT_EQ(outcomeOf([&] { execution->ask(u"Hi"_s, AIProviderID{u"nobody"_s}); }), "providerNotFound");
    EXPECT_EQ(outcomeOf([&] { AIExecutionCoordinator(providers, {}).ask(u"Hi"_s); }),
        "unsupportedDriver(\"local.openai-compatible\")");
}

TEST_F(AIExecutionCoordinatorTests, saysWhatAProviderIsMissing)
{
    const auto sentence = [&] {
        try {
            return execution->ask(u"Hi"_s).text;
        } catch (const Error<AIExecutionError>& error) {
            return errorSentence(error, u"none"_s);
        }
    };
    EXPECT_EQ(sentence(), u"none"_s);
    AIProviderConfiguration provider = remoteProvider(u"far"_s);
    provider.displayName = u"Far"_s;
    store->upsert(provider);
    EXPECT_EQ(sentence(), u"“Far” needs a credential. Add it in AI Providers."_s);
    store->disable({u"far"_s});
    EXPECT_EQ(sentence(), u"“Far” is disabled. Enable it in AI Providers."_s);
}

TEST_F(AIExecutionCoordinatorTests, refusesABadPromptBeforeItLooksForAProvider)
{
    const auto chat = [&](const QList<AIChatMessage>& messages) {
        return outcomeOf([&] { execution->chat(messages); });
    };
    const auto plan = [&](const QString& goal) { return outcomeOf([&] { execution->plan(goal, {}); }); };
    EXPECT_EQ(outcomeOf([&] { execution->ask(u" \n"_s); }), "invalidPrompt");
    EXPECT_EQ(outcomeOf([&] { execution->translate(u"Hi"_s, {}); }), "invalidPrompt");
    EXPECT_EQ(outcomeOf([&] { execution->analyzeScreenContext({}, u"What?"_s, {}, {}); }), "invalidPrompt");
    EXPECT_EQ(chat({{AIChatRole::assistant, u"Hi"_s}}), "invalidPrompt");
    EXPECT_EQ(chat({}), "conversationTooLarge");
    EXPECT_EQ(chat(QList<AIChatMessage>(49, greeting[0])), "conversationTooLarge");
    EXPECT_EQ(chat({{AIChatRole::user, u"a"_s.leftJustified(98'305)}}), "conversationTooLarge");
    EXPECT_EQ(plan(u"  "_s), "invalidPrompt");
    EXPECT_EQ(plan(QString(98'304 - 317, u'a')), "noReadyProvider");
    EXPECT_EQ(plan(QString(98'304 - 316, u'a')), "conversationTooLarge");
}

TEST_F(AIExecutionCoordinatorTests, plansWithTheEndOfALongContext)
{
    addLocal(server);
    QList<AIChatMessage> context;
    for (int number = 1; number <= 60; ++number)
        context.append({AIChatRole::assistant, QString::number(number)});
    EXPECT_EQ(execution->plan(u" Move house\n"_s, context), (AIAgentPlan{u"Hello"_s, {u"local"_s}, u"small"_s, false}));
    const QStringList sent = ModelServer::messagesOf(server.requests().at(0));
    ASSERT_EQ(sent.size(), 48);
    EXPECT_EQ(sent[0], "system: "_L1 + AIExecutionCoordinator::agentPlannerSystemPrompt);
    EXPECT_EQ(sent[1], u"assistant: 15"_s);
    EXPECT_EQ(sent[47], u"user: Move house"_s);
}

TEST_F(AIExecutionCoordinatorTests, turnsToNoOtherProviderWhenOneFails)
{
    const TestServer broken(TestServer::answering(500, {}));
    addLocal(broken, u"broken"_s);
    addLocal(server);
    EXPECT_EQ(outcomeOf([&] { execution->ask(u"Hi"_s); }), "invalidStatus(500)");
    EXPECT_EQ(server.requests().size(), 0);
}

TEST_F(AIExecutionCoordinatorTests, asksTheKeyringForNoLocalModel)
{
    struct HangingVault final : AICredentialVault {
        std::optional<QString> credential(const AIProviderID&, std::stop_token) const override { hang(); }
        bool containsCredential(const AIProviderID&, std::stop_token) const override { hang(); }
        void setCredential(const QString&, const AIProviderID&, std::stop_token) override { hang(); }
        void deleteCredential(const AIProviderID&, std::stop_token) override { hang(); }
        [[noreturn]] static void hang() { throw Error(AICredentialVaultError::keychainStatus, {u"timed out"_s}); }
    };
    const auto keys = std::make_shared<AIProviderCoordinator>(store, std::make_shared<HangingVault>());
    const AIExecutionCoordinator asking(keys);
    store->upsert(with(remoteProvider(u"off"_s), &AIProviderConfiguration::isEnabled, false));
    addLocal(server);
    EXPECT_EQ(asking.ask(u"Hi"_s).text, u"Hello"_s); // the default is out of the question

    store->upsert(remoteProvider());
    keys->setDefaultProvider(AIProviderID{u"local"_s});
    EXPECT_EQ(asking.ask(u"Hi"_s).text, u"Hello"_s);
    EXPECT_EQ(asking.ask(u"Hi"_s, AIProviderID{u"local"_s}).text, u"Hello"_s);
}

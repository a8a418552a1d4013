#include "DravlinAI/AITesting.h"
#include "Drivers/AILocalOpenAICompatibleDriver.h"
#include "Drivers/AIRemoteOpenAICompatibleDriver.h"

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;
using Provider = AIProviderConfiguration;

namespace {

const TestServer::Secure secure{u"ai.example"_s};
const AILocalOpenAICompatibleDriver local;
const AIRemoteOpenAICompatibleDriver remote;

AIProviderRequest asking(const QString& prompt = u"Hi"_s)
{
    return AIProviderRequest::ofPrompt(prompt, AIProviderCapability::chat);
}

Provider providerAt(const TestServer& server, const QString& path = u"/v1"_s)
{
    const QString endpoint = server.address(path).text();
    return endpoint.startsWith("https"_L1) ? remoteProvider(u"a"_s, endpoint) : localProvider(u"a"_s, endpoint);
}

}

TEST(AIDriverTests, sendsTheMessagesAsTheyStandAndNothingElse)
{
    const TestServer server(ModelServer::saying(u"\n Hello "_s));
    const AIProviderRequest request{
        {{AIChatRole::system, u"Be brief"_s}, {AIChatRole::user, u" 1/2 \"é\"\n"_s}}, AIProviderCapability::chat};
    EXPECT_EQ(
        local.perform(request, providerAt(server), {}), (AIProviderResponse{u"\n Hello "_s, {u"a"_s}, u"small"_s}));
    const TestServer::Request sent = server.requests().at(0);
    EXPECT_EQ(sent.method, "POST");
    EXPECT_EQ(sent.body,
        R"({"messages":[{"content":"Be brief","role":"system"},{"content":" 1\/2 \"é\"\n","role":"user"}],)"
        R"("model":"small","stream":false})");
    EXPECT_EQ(sent.headers["content-type"], "application/json");
    EXPECT_EQ(sent.headers["accept"], "application/json");
    EXPECT_FALSE(sent.headers.contains("authorization"));
}

TEST(AIDriverTests, completesTheEndpoint)
{
    const TestServer server(ModelServer::saying(u"Hello"_s), secure);
    const std::pair<QString, QByteArray> cases[] = {
        {{}, "/chat/completions"},
        {u"/"_s, "/chat/completions"},
        {u"/api/"_s, "/api/chat/completions"},
        {u"/a%20b?version=2"_s, "/a%20b/chat/completions?version=2"},
        {u"/Chat/Completions/"_s, "/Chat/Completions/"},
    };
    for (const auto& [path, target] : cases) {
        remote.perform(asking(), providerAt(server, path), u"key"_s);
        EXPECT_EQ(server.requests().last().target, target);
    }
}

TEST(AIDriverTests, readsTheFirstChoice)
{
    const std::pair<QByteArray, std::string> cases[] = {
        {R"({"choices":[{"message":null,"text":"old"},{"text":"second"}]})", "fine"},
        {R"({"choices":[]})", "emptyResponse"},
        {R"({"choices":[{},{"text":"second"}]})", "emptyResponse"},
        {R"({"choices":[{"message":{"content":" \n"},"text":"old"}]})", "emptyResponse"},
        {R"({"choices":[{"message":{"role":"assistant"}}]})", "invalidResponse"},
        {R"({"choices":[{"text":"old"},{"message":{}}]})", "invalidResponse"},
        {R"({"error":"none"})", "invalidResponse"},
        {"<html>", "invalidResponse"},
        {"", "invalidResponse"},
    };
    for (const auto& [body, expected] : cases) {
        const TestServer server(TestServer::answering(200, body));
        EXPECT_EQ(
            outcomeOf([&] { EXPECT_EQ(local.perform(asking(), providerAt(server), {}).text, u"old"_s); }), expected)
            << body.toStdString();
    }
}

TEST(AIDriverTests, asksOnceWhateverTheServerDoes)
{
    const QByteArray answer = ModelServer::answer(u"Hello"_s);
    const std::pair<TestServer::Script, std::string> cases[] = {
        {TestServer::answering(401, answer, {"WWW-Authenticate: Basic"}), "invalidStatus(401)"},
        {TestServer::answering(500, answer), "invalidStatus(500)"},
        {TestServer::answering(307, answer, {"Location: https://ai.example/elsewhere"}), "invalidStatus(307)"},
        {TestServer::answering(200, answer.leftJustified(4'194'304)), "fine"},
        {TestServer::answering(200, answer.leftJustified(4'194'305)), "responseTooLarge"},
        {[](auto&, auto&) {}, "transportFailure"},
    };
    for (const auto& [script, expected] : cases) {
        const TestServer server(script, secure);
        EXPECT_EQ(outcomeOf([&] { remote.perform(asking(), providerAt(server), u"key"_s); }), expected);
        EXPECT_EQ(server.requests().size(), 1) << expected;
    }
}

TEST(AIDriverTests, givesAServerThatStallsTwoMinutes)
{
    const TestServer server([](auto&, auto& client) { client.stall(); });
    const AILocalOpenAICompatibleDriver hasty([](const HTTPRequest& request, HTTPLimits limits, std::stop_token stop) {
        EXPECT_EQ(limits.idle, 120s);
        EXPECT_EQ(std::exchange(limits.total, 50ms), 120s);
        return BoundedHTTP::fetch(request, limits, stop);
    });
    EXPECT_EQ(outcomeOf([&] { hasty.perform(asking(), providerAt(server), {}); }), "transportFailure");
}

TEST(AIDriverTests, sendsNothingThatBreaksARule)
{
    const TestServer near(ModelServer::saying(u"Hello"_s)), far(ModelServer::saying(u"Hello"_s), secure);
    const Provider here = providerAt(near), there = providerAt(far);
    // Of a body with so many bytes, in which each slash takes two.
    const auto taking = [](qsizetype bytes) { return asking(QString(60'000, u'/') + QString(bytes - 120'074, u'a')); };
    struct Case {
        const AIProviderDriver& driver;
        Provider provider;
        std::optional<QString> key;
        std::string expected;
        AIProviderRequest request = asking();
    };
    const Case cases[] = {
        {local, there, {}, "wrongDriver"},
        {local, here, u""_s, "credentialNotAllowed"},
        {local, with(here, &Provider::endpoint, there.endpoint), {}, "invalidRequest"},
        {local, with(here, &Provider::isEnabled, false), {}, "invalidRequest"},
        {local, with(here, &Provider::capabilities, std::set{AIProviderCapability::textGeneration}), {},
            "invalidRequest"},
        {local, here, {}, "invalidRequest", asking(u" "_s)},
        {local, here, {}, "requestTooLarge", taking(135'169)},
        {remote, here, u"key"_s, "wrongDriver"},
        {remote, with(there, &Provider::model, QString()), {}, "credentialRequired"},
        {remote, there, u" "_s, "invalidRequest"},
        {remote, there, u"key\r\nX-Injected: yes"_s, "invalidRequest"},
        {remote, with(there, &Provider::endpoint, here.endpoint), u"key"_s, "invalidRequest"},
        {remote, with(there, &Provider::outboundDisclosureAcceptedAt, std::nullopt), u"key"_s, "invalidRequest"},
        {remote, there, u"key"_s, "requestTooLarge", taking(139'265)},
    };
    for (const Case& entry : cases) {
        EXPECT_EQ(outcomeOf([&] { entry.driver.perform(entry.request, entry.provider, entry.key); }), entry.expected)
            << "case " << &entry - cases;
    }
    ASSERT_EQ(near.requests().size() + far.requests().size(), 0);

    local.perform(taking(135'168), here, {});
    remote.perform(taking(139'264), there, u" key\r\n"_s);
    EXPECT_EQ(near.requests().at(0).body.size(), 135'168);
    EXPECT_EQ(far.requests().at(0).headers["authorization"], "Bearer  key");
}

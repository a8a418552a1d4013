#include "SelfChecks/Modes.h"

#include "Requests/AIExecutionCoordinator.h"
#include "SelfChecks/AI/AIFixture.h"
#include "SelfChecks/Timing.h"

using namespace Qt::StringLiterals;

namespace {

enum class M7AIExperienceAcceptanceError {
    latency,
    providerNotReady,
    wrongAskResponse,
    wrongChatResponse,
    wrongPlanResponse,
    agentToolBoundary
};
using enum M7AIExperienceAcceptanceError;

QString run(const QString& endpoint)
{
    const AIFixture fixture(u"dravlin-m7-ai-experience-"_s, u"ai-experience"_s);
    require(fixture.addLocalDefault(u"acceptance.ai-experience"_s, endpoint), providerNotReady);
    const AIExecutionCoordinator execution(fixture.providers);

    QString reply;
    const double ask = millisecondsOf([&] { reply = execution.ask(u"acceptance ask"_s).text; });
    require(reply == "ask-ok"_L1, wrongAskResponse);

    QList<AIChatMessage> messages = {{AIChatRole::user, u"chat first"_s}};
    reply = execution.chat(messages).text;
    require(reply == "chat-one"_L1, wrongChatResponse);
    messages.append({{AIChatRole::assistant, reply}, {AIChatRole::user, u"chat second"_s}});
    const double chat = millisecondsOf([&] { reply = execution.chat(messages).text; });
    require(reply == "chat-two"_L1, wrongChatResponse);

    AIAgentPlan plan;
    const double agent = millisecondsOf([&] { plan = execution.plan(u"acceptance plan"_s, {}); });
    require(plan.text == "plan-only-ok"_L1, wrongPlanResponse);
    require(!plan.toolExecutionAllowed, agentToolBoundary);

    withinBudget(std::max({ask, chat, agent}), 1000, latency);
    return u"Ask + multi-turn Chat + plan-only Agent boundary PASS; ask %1 ms chat %2 ms agent %3 ms."_s.arg(
        threeDecimals(ask), threeDecimals(chat), threeDecimals(agent));
}

}

// A question, a chat of two turns and a plan, as their windows send them. The caller runs the server.
const SelfCheckMode m7AIExperienceAcceptance{"M7 AI commands/chat/agent smoke"_L1, run, FailureEnding::fixed};

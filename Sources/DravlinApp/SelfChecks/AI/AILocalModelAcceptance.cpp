#include "SelfChecks/Modes.h"

#include "Drivers/AILocalOpenAICompatibleDriver.h"
#include "SelfChecks/AI/AIFixture.h"
#include "SelfChecks/Timing.h"

using namespace Qt::StringLiterals;

namespace {

enum class AILocalModelAcceptanceError {
    latency,
    providerNotReady,
    unexpectedCredential,
    wrongResponse,
    redirectFollowed
};
using enum AILocalModelAcceptanceError;

AIProviderResponse ask(const AIProviderConfiguration& provider)
{
    const auto request = AIProviderRequest::ofPrompt(u"Dravlin local acceptance"_s, AIProviderCapability::chat);
    return AILocalOpenAICompatibleDriver().perform(request, provider, std::nullopt);
}

void checkRedirect(AIProviderConfiguration provider)
{
    AddressComponents probe = Address::parse(provider.endpoint).value().components();
    probe.path = u"/redirect/v1"_s;
    provider.endpoint = probe.text();
    try {
        ask(provider);
    } catch (const Error<AILocalModelDriverError>& error) {
        if (error == Error(AILocalModelDriverError::invalidStatus, {302}))
            return;
        throw;
    }
    throw Error(redirectFollowed);
}

QString run(const QString& endpoint)
{
    const AIFixture fixture(u"dravlin-m7-local-model-"_s, u"local-model"_s);
    const AIProviderConfiguration provider{.id = {u"acceptance.local-model"_s},
        .displayName = u"Acceptance Local Model"_s,
        .driverID = AIProviderDriverID::localOpenAICompatible,
        .endpoint = endpoint,
        .model = u"acceptance-local-model"_s,
        .isEnabled = true};
    require(fixture.providers->upsert(provider, std::nullopt).isReady(), providerNotReady);
    require(!fixture.vault->containsCredential(provider.id), unexpectedCredential);

    AIProviderResponse response;
    const double roundTrip = millisecondsOf([&] { response = ask(provider); });
    require(response == AIProviderResponse{u"local-fixture-ok"_s, provider.id, provider.model}, wrongResponse);
    checkRedirect(provider);

    return u"loopback-only credential-free OpenAI-compatible request/response PASS; fixture round-trip %1 ms."_s.arg(
        threeDecimals(withinBudget(roundTrip, 1000, latency)));
}

}

// One round trip through the local driver, and a redirect that it must not follow. The caller runs the server.
const SelfCheckMode aiLocalModelAcceptance{"M7 local-model smoke"_L1, run, FailureEnding::fixed};

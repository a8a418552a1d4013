#include "SelfChecks/Modes.h"

#include "SelfChecks/AI/AIFixture.h"
#include "SelfChecks/Timing.h"
#include "System/Keyring.h"
#include "Text/Utf8.h"

using namespace Qt::StringLiterals;

namespace {

enum class AIProviderAcceptanceError {
    snapshotLatency,
    providerNotReady,
    credentialLeak,
    credentialDeleteFailed,
    invalidPersistence
};
using enum AIProviderAcceptanceError;

double check(const AIFixture& fixture, const AIProviderID& id)
{
    const QString key = "dravlin-acceptance-secret-"_L1 + newUpperCaseUUID();
    const AIProviderConfiguration provider{.id = id,
        .displayName = u"Acceptance Provider"_s,
        .driverID = AIProviderDriverID::remoteOpenAICompatible,
        .endpoint = u"https://provider.invalid/v1"_s,
        .model = u"acceptance-model"_s,
        .isEnabled = true,
        .outboundDisclosureAcceptedAt = currentDate()};
    auto storing = holdOffTermination(); // or the keyring would store the key after it was deleted
    const bool isReady = fixture.providers->upsert(provider, key).isReady();
    storing.unlock();
    require(isReady, providerNotReady);

    const auto text = decodeUtf8(Files::read(fixture.paths().documentURL(), AIProviderValidator::maximumDocumentBytes));
    require(text && !text->contains(key) && !text->contains("apiKey"_L1, Qt::CaseInsensitive), credentialLeak);
    const AIProviderDocument reread = AIProviderConfigurationStore(fixture.paths()).snapshot();
    require(reread.providers.size() == 1 && reread.defaultProviderID == id, invalidPersistence);

    const QList<double> samples = samplesOf(200, [&] { fixture.providers->snapshot(); });
    const double p95 = withinBudget(percentile95(samples, P95Rule::truncatedRank), 25, snapshotLatency);

    fixture.providers->removeCredential(id);
    require(!fixture.vault->containsCredential(id), credentialDeleteFailed);
    const QList<AIProviderStatus> left = fixture.providers->snapshot().statuses;
    require(!left.isEmpty() && !left[0].configuration.isEnabled && !left[0].isReady(), credentialDeleteFailed);
    return p95;
}

QString run()
{
    require(Keyring::isUnlocked(), KeyringError::stillLocked); // nobody may be there to answer its prompt
    const AIFixture fixture(u"dravlin-m7-provider-"_s, u"ai"_s);
    const AIProviderID id{u"acceptance.provider"_s};
    const CleanUp key([&] { fixture.vault->deleteCredential(id); });
    return u"versioned metadata + Keychain credential isolation + explicit outbound disclosure + disable/delete "
           "path PASS; 200-status snapshot p95 %1 ms."_s.arg(threeDecimals(check(fixture, id)));
}

}

// A remote provider with its key in the keyring and never in the file. Its endpoint isn't contacted.
const SelfCheckMode aiProviderAcceptance{"M7 provider/BYOK smoke"_L1, run, FailureEnding::fixed};

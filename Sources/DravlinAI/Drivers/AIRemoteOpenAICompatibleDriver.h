#pragma once

#include "Drivers/AIProviderDriver.h"
#include "Drivers/ChatCompletions.h"

enum class AIRemoteDriverError {
    invalidStatus, // carries it
    wrongDriver,
    credentialRequired,
    invalidRequest,
    requestTooLarge,
    responseTooLarge,
    invalidResponse,
    emptyResponse,
    transportFailure
};

// For a service on the network. The key goes to the provider's own endpoint over HTTPS, and nowhere else.
class AIRemoteOpenAICompatibleDriver final : public AIProviderDriver {
public:
    static constexpr qsizetype maximumRequestBytes = 136 * 1024;

    explicit AIRemoteOpenAICompatibleDriver(AITransport transport = BoundedHTTP::fetch)
        : m_transport(std::move(transport))
    {
    }

    AIProviderDriverID id() const override { return AIProviderDriverID::remoteOpenAICompatible; }
    bool requiresCredential() const override { return true; }
    AIProviderResponse perform(const AIProviderRequest&, const AIProviderConfiguration&,
        const std::optional<QString>& credential, std::stop_token = {}) const override;

private:
    const AITransport m_transport;
};

#pragma once

#include "Drivers/AIProviderDriver.h"
#include "Drivers/ChatCompletions.h"

enum class AILocalModelDriverError {
    invalidStatus, // carries it
    wrongDriver,
    credentialNotAllowed,
    invalidRequest,
    requestTooLarge,
    responseTooLarge,
    invalidResponse,
    emptyResponse,
    transportFailure
};

// For a model server on this computer, which never gets a key.
class AILocalOpenAICompatibleDriver final : public AIProviderDriver {
public:
    static constexpr qsizetype maximumRequestBytes = 132 * 1024;

    explicit AILocalOpenAICompatibleDriver(AITransport transport = BoundedHTTP::fetch)
        : m_transport(std::move(transport))
    {
    }

    AIProviderDriverID id() const override { return AIProviderDriverID::localOpenAICompatible; }
    bool requiresCredential() const override { return false; }
    AIProviderResponse perform(const AIProviderRequest&, const AIProviderConfiguration&,
        const std::optional<QString>& credential, std::stop_token = {}) const override;

private:
    const AITransport m_transport;
};

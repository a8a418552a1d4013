#include "Providers/AIProviderConfiguration.h"

std::optional<AIProviderDriverPolicy> AIProviderDriverPolicy::policy(const AIProviderDriverID& driver)
{
    if (driver == AIProviderDriverID::remoteOpenAICompatible)
        return AIProviderDriverPolicy{true, true, AIProviderEndpointPolicy::remoteHTTPS};
    if (driver == AIProviderDriverID::localOpenAICompatible)
        return AIProviderDriverPolicy{false, false, AIProviderEndpointPolicy::localLoopback};
    return std::nullopt;
}

bool AIProviderConfiguration::requiresCredential() const
{
    const auto policy = AIProviderDriverPolicy::policy(driverID);
    return policy && policy->requiresCredential;
}

bool AIProviderStatus::isReady() const
{
    const auto policy = AIProviderDriverPolicy::policy(configuration.driverID);
    return configuration.isEnabled && policy && (hasCredential || !policy->requiresCredential)
        && (configuration.outboundDisclosureAcceptedAt || !policy->requiresOutboundDisclosure);
}

#include "Drivers/AILocalOpenAICompatibleDriver.h"

AIProviderResponse AILocalOpenAICompatibleDriver::perform(const AIProviderRequest& request,
    const AIProviderConfiguration& configuration, const std::optional<QString>& credential, std::stop_token stop) const
{
    using enum AILocalModelDriverError;
    if (configuration.driverID != id())
        throw Error(wrongDriver);
    if (credential)
        throw Error(credentialNotAllowed);
    if (!ChatCompletions::maySend(request, configuration))
        throw Error(invalidRequest);

    const HTTPRequest outgoing = ChatCompletions::httpRequest(request, configuration);
    return {ChatCompletions::exchange<AILocalModelDriverError>(m_transport, outgoing, maximumRequestBytes, stop),
        configuration.id, configuration.model};
}

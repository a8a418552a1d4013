#include "Drivers/AIRemoteOpenAICompatibleDriver.h"

#include "Providers/AIProviderValidator.h"

#include <QRegularExpression>

using namespace Qt::StringLiterals;

namespace {

// A key that was copied from a file often ends in a line break. One in its middle would begin a header of its own: the
// transport refuses that.
QByteArray authorization(QString credential)
{
    static const QRegularExpression outerLineBreaks(uR"(\A[\r\n]+|[\r\n]+\z)"_s);
    return "Bearer " + credential.remove(outerLineBreaks).toUtf8();
}

}

AIProviderResponse AIRemoteOpenAICompatibleDriver::perform(const AIProviderRequest& request,
    const AIProviderConfiguration& configuration, const std::optional<QString>& credential, std::stop_token stop) const
{
    using enum AIRemoteDriverError;
    if (configuration.driverID != id())
        throw Error(wrongDriver);
    if (!credential)
        throw Error(credentialRequired);
    if (!AIProviderValidator::isValidCredential(*credential) || !ChatCompletions::maySend(request, configuration))
        throw Error(invalidRequest);

    HTTPRequest outgoing = ChatCompletions::httpRequest(request, configuration);
    outgoing.headers["Authorization"] = authorization(*credential);
    return {ChatCompletions::exchange<AIRemoteDriverError>(m_transport, outgoing, maximumRequestBytes, stop),
        configuration.id, configuration.model};
}

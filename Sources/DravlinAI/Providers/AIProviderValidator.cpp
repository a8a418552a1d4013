#include "Providers/AIProviderValidator.h"

#include "Base/Address.h"
#include "Base/Reason.h"
#include "Providers/AIProviderRequest.h"
#include "Text/Identifier.h"

using namespace Qt::StringLiterals;
using enum AIProviderValidationError;

namespace {

qsizetype trimmedBytes(const QString& text) { return QStringView(text).trimmed().toUtf8().size(); }

bool isFilledWithin(const QString& text, qsizetype maximumBytes)
{
    const qsizetype bytes = trimmedBytes(text);
    return bytes > 0 && bytes <= maximumBytes;
}

bool namesOnlyAHost(const AddressComponents& parts)
{
    return parts.host && !parts.host->isEmpty() && !parts.user && !parts.password && !parts.fragment;
}

bool isValidEndpoint(const QString& text, AIProviderEndpointPolicy policy)
{
    if (text.toUtf8().size() > AIProviderValidator::maximumMetadataBytes)
        return false;
    const auto endpoint = Address::parse(text);
    if (!endpoint)
        return false;
    return policy == AIProviderEndpointPolicy::localLoopback
        ? AIProviderValidator::isLoopbackEndpoint(*endpoint)
        : endpoint->hasScheme("https"_L1) && namesOnlyAHost(endpoint->components());
}

}

void AIProviderValidator::validate(const AIProviderConfiguration& configuration)
{
    if (!isIdentifier(configuration.id.rawValue, 120))
        throw Error(invalidProviderID);
    if (!isFilledWithin(configuration.displayName, maximumMetadataBytes))
        throw Error(invalidDisplayName);
    const auto policy = AIProviderDriverPolicy::policy(configuration.driverID);
    if (!policy)
        throw Error(unsupportedDriver, {configuration.driverID.rawValue});
    if (!isValidEndpoint(configuration.endpoint, policy->endpointPolicy))
        throw Error(invalidEndpoint);
    if (!isFilledWithin(configuration.model, maximumMetadataBytes))
        throw Error(invalidModel);
    if (configuration.capabilities.empty())
        throw Error(invalidCapabilities);
    if (policy->requiresOutboundDisclosure && configuration.isEnabled && !configuration.outboundDisclosureAcceptedAt)
        throw Error(enabledWithoutDisclosure);
}

void AIProviderValidator::validate(const AIProviderDocument& document)
{
    if (document.formatVersion != AIProviderDocument::currentFormatVersion)
        throw Error(unsupportedFormatVersion, {document.formatVersion});
    if (document.providers.size() > maximumProviders) {
        throw ErrorWithReason(
            capacityExceeded, {}, u"There are too many AI providers: up to %1 are allowed."_s.arg(maximumProviders));
    }
    std::set<AIProviderID> known;
    for (const AIProviderConfiguration& provider : document.providers) {
        if (!known.insert(provider.id).second)
            throw Error(duplicateProviderID);
        validate(provider);
    }
    if (document.defaultProviderID && !known.contains(*document.defaultProviderID))
        throw Error(invalidDefaultProvider);
}

void AIProviderValidator::validate(const AIProviderRequest& request)
{
    if (request.messages.size() > maximumMessages
        || std::ranges::count(request.messages, AIChatRole::user, &AIChatMessage::role) == 0)
        throw Error(invalidRequest);
    qsizetype total = 0;
    for (const AIChatMessage& message : request.messages) {
        const qsizetype bytes = trimmedBytes(message.content);
        total += bytes;
        if (bytes == 0 || bytes > maximumMessageBytes || total > maximumPromptBytes)
            throw Error(invalidRequest);
    }
}

bool AIProviderValidator::isValidCredential(const QString& credential)
{
    return isFilledWithin(credential, maximumCredentialBytes);
}

void AIProviderValidator::validateCredential(const QString& credential)
{
    if (!isValidCredential(credential))
        throw Error(invalidCredential);
}

bool AIProviderValidator::isLoopbackEndpoint(const Address& endpoint)
{
    const AddressComponents& parts = endpoint.components();
    return (endpoint.hasScheme("http"_L1) || endpoint.hasScheme("https"_L1)) && namesOnlyAHost(parts) && !parts.query
        && QStringList{u"localhost"_s, u"127.0.0.1"_s, u"[::1]"_s}.contains(parts.host->toLower());
}

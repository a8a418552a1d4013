#pragma once

#include "Network/BoundedHTTP.h"
#include "Providers/AIProviderRequest.h"

// Carries one exchange as BoundedHTTP::fetch does, and throws HTTPError.
using AITransport = std::function<HTTPResponse(const HTTPRequest&, const HTTPLimits&, std::stop_token)>;

// The exchange that both drivers have with their servers.
namespace ChatCompletions {

inline constexpr qint64 maximumResponseBytes = 4 * 1024 * 1024;
inline constexpr std::chrono::seconds requestTimeout{120}; // without progress, and in all

// Whether both keep their rules, and the provider is on and offers what is asked.
bool maySend(const AIProviderRequest&, const AIProviderConfiguration&);
// Of a request that may be sent.
HTTPRequest httpRequest(const AIProviderRequest&, const AIProviderConfiguration&);
// Of the first choice; empty without one. Throws JsonError, also for a fault in a later choice.
QString answerText(const QByteArray& body);

// Failure is the driver's enumeration of errors.
template <typename Failure>
QString exchange(const AITransport& transport, const HTTPRequest& request, qsizetype maximumRequestBytes,
    const std::stop_token& stop)
{
    if (request.body->size() > maximumRequestBytes)
        throw Error(Failure::requestTooLarge);
    try {
        const HTTPResponse response = transport(request, {maximumResponseBytes, requestTimeout, requestTimeout}, stop);
        if (response.status < 200 || response.status > 299)
            throw Error(Failure::invalidStatus, {response.status});
        const QString text = answerText(response.body);
        if (text.trimmed().isEmpty())
            throw Error(Failure::emptyResponse);
        return text;
    } catch (const Error<HTTPError>& error) {
        if (error.kind == HTTPError::invalidRequest)
            throw Error(Failure::invalidRequest);
        throw Error(error.kind == HTTPError::responseTooLarge ? Failure::responseTooLarge : Failure::transportFailure);
    } catch (const Error<JsonError>&) {
        throw Error(Failure::invalidResponse);
    }
}

}

#pragma once

#include "Base/Reason.h"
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

// Why a server with that status gave no answer, for people. Never in its own words.
QString refusal(int status);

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
            throw ErrorWithReason(Failure::invalidStatus, {response.status}, refusal(response.status));
        const QString text = answerText(response.body);
        if (text.trimmed().isEmpty())
            throw ErrorWithReason(Failure::emptyResponse, {}, QStringLiteral("The server’s answer was empty."));
        return text;
    } catch (const Error<HTTPError>& error) {
        if (error.kind == HTTPError::invalidRequest)
            throw Error(Failure::invalidRequest);
        throw ErrorWithReason(
            error.kind == HTTPError::responseTooLarge ? Failure::responseTooLarge : Failure::transportFailure, {},
            describe(error));
    } catch (const Error<JsonError>&) {
        throw ErrorWithReason(Failure::invalidResponse, {}, QStringLiteral("The server’s answer can’t be read."));
    }
}

}

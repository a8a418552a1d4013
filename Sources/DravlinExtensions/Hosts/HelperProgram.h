#pragma once

#include "Commands/CommandDescriptor.h"
#include "Json/JsonCoding.h"

#include <stop_token>

enum class HostClientError {
    helperUnavailable,
    commandUnavailable,
    requestEncodingFailed,
    helperLaunchFailed,
    invalidResponse,
    cancelled
};

// The helper ran, but gave no response that makes sense. That counts against the extension.
struct UnusableResponse {
    QString reason;
};

// One of the programs in which extensions run: a new process for each request. Its answer comes through pipes and
// stays in memory, where no other user can read it and nothing is left to clear away. It keeps the time itself.
struct HelperProgram {
    QString path;
    QLatin1StringView name; // in the reasons
    qsizetype maximumRequestBytes;
    qsizetype maximumResponseBytes;

    // Blocks, so it is for Background's long waits. Throws HostClientError or UnusableResponse. The check throws a
    // JsonError where it wouldn't have read the response, or an UnusableResponse of its own.
    template <typename Response, typename Request>
    Response ask(
        const Request& request, void (*check)(const Response&, const Request&), std::stop_token stop = {}) const
    {
        const Answer answer = answerTo(Json::encode(request), stop);
        try {
            const auto response = Json::decode<Response>(answer.document);
            check(response, request);
            return response;
        } catch (const Error<JsonError>&) {
            throw UnusableResponse{QStringLiteral("invalid %1 response ").arg(name) + answer.errorText};
        }
    }

private:
    struct Answer {
        QByteArray document; // empty when the helper died
        QString errorText; // the beginning of its standard error
    };
    Answer answerTo(const QByteArray& request, std::stop_token stop) const;
};

template <typename Response>
struct HostClientResult {
    Response response;
    bool quarantined = false; // from before, or by this run: the next search no longer finds it
};

// Has a command of the catalog answered, and tells the catalog how it went. Throws HostClientError; an extension that
// fails is a result. `ask` may throw a response where it asks nobody: that one doesn't count against the extension.
template <typename Catalog, typename Response, typename Ask>
HostClientResult<Response> runCommand(
    Catalog& catalog, const CommandID& commandID, const Response& whenQuarantined, Ask ask)
{
    const auto command = catalog.command(commandID);
    if (!command)
        throw Error(HostClientError::commandUnavailable);
    const QString& extensionID = command->extensionID;
    if (catalog.isQuarantined(extensionID))
        return {whenQuarantined, true};
    try {
        const Response response = ask(*command);
        if (const auto failure = response.failure())
            return {response, catalog.recordFailure(extensionID, *failure)};
        catalog.recordSuccess(extensionID);
        return {response, false};
    } catch (const Response& refusal) {
        return {refusal};
    } catch (const UnusableResponse& unusable) {
        catalog.recordFailure(extensionID, unusable.reason);
        throw Error(HostClientError::invalidResponse);
    }
}

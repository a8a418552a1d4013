#pragma once

#include "Base/Reason.h"
#include "Requests/AIExecutionError.h"

// What people read when a request has failed. Nothing that a server says gets into it.
namespace AIFailure {

inline const QString noReadyProvider = QStringLiteral("No ready AI provider. Configure one in AI Providers.");
inline const QString questionTooLong = QStringLiteral("The question is too long for the AI. Shorten it and try again.");
inline const QString general = QStringLiteral("AI request failed safely. Check provider settings and try again.");
inline const QString matterOfTime = QStringLiteral("AI request failed safely.");

// The error's own sentence where it has one, else the one that is listed for it, or else the other one with the reason.
inline QString sentence(const std::exception& error, std::initializer_list<std::pair<AIExecutionError, QString>> listed,
    const QString& otherwise = general)
{
    const auto* const own = dynamic_cast<const Error<AIExecutionError>*>(&error);
    for (const auto& [kind, text] : listed) {
        if (own && own->kind == kind)
            return errorSentence(error, text);
    }
    qWarning("An AI request failed: %s", qUtf8Printable(errorName(error)));
    // A server that isn't ready yet says nothing against the settings.
    const bool isMatterOfTime = errorName(error) == QLatin1StringView("invalidStatus(503)");
    return withReasonBelow(isMatterOfTime && otherwise == general ? matterOfTime : otherwise, error);
}

}

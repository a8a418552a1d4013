#pragma once

#include "Base/Reason.h"
#include "Requests/AIExecutionError.h"

// What people read when a request has failed. Nothing that a server says gets into it.
namespace AIFailure {

inline const QString noReadyProvider = QStringLiteral("No ready AI provider. Configure one in AI Providers.");
inline const QString questionTooLong = QStringLiteral("The question is too long for the AI. Shorten it and try again.");
inline const QString general = QStringLiteral("AI request failed safely. Check provider settings and try again.");

// The sentence that is listed for the error, or else the other one with the reason.
inline QString sentence(const std::exception& error, std::initializer_list<std::pair<AIExecutionError, QString>> listed,
    const QString& otherwise = general)
{
    const auto* const own = dynamic_cast<const Error<AIExecutionError>*>(&error);
    for (const auto& [kind, text] : listed) {
        if (own && own->kind == kind)
            return text;
    }
    qWarning("An AI request failed: %s", qUtf8Printable(errorName(error)));
    return withReason(otherwise, error);
}

}

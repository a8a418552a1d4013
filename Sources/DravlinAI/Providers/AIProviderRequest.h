#pragma once

#include "Base/UUID.h"
#include "Providers/AIProviderConfiguration.h"

// What goes to a provider, and what comes back.

enum class AIChatRole { system, user, assistant };

struct AIChatMessage {
    AIChatRole role = AIChatRole::user;
    QString content;
    QString id = newUpperCaseUUID();

    static constexpr auto jsonFields()
    {
        using Self = AIChatMessage;
        return std::tuple(
            Json::Field("id", &Self::id), Json::Field("role", &Self::role), Json::Field("content", &Self::content));
    }
    bool operator==(const AIChatMessage&) const = default;
};

struct AIProviderRequest {
    QList<AIChatMessage> messages; // the oldest first
    AIProviderCapability capability; // that the provider must offer

    static AIProviderRequest ofPrompt(const QString& prompt, AIProviderCapability capability)
    {
        return {{{AIChatRole::user, prompt}}, capability};
    }

    // What the user said last, or else whoever spoke last.
    QString prompt() const
    {
        const auto found =
            std::ranges::find(messages.rbegin(), messages.rend(), AIChatRole::user, &AIChatMessage::role);
        return found != messages.rend() ? found->content : messages.value(messages.size() - 1).content;
    }

    bool operator==(const AIProviderRequest&) const = default;
};

struct AIProviderResponse {
    QString text; // as it came, blanks included
    AIProviderID providerID;
    QString model; // as the user named it

    bool operator==(const AIProviderResponse&) const = default;
};

#pragma once

#include "Drivers/AIProviderDriver.h"
#include "Requests/AIExecutionError.h"

#include <memory>
#include <vector>

class AIProviderCoordinator;

struct AIAgentPlan {
    QString text;
    AIProviderID providerID;
    QString model;
    bool toolExecutionAllowed = false;

    bool operator==(const AIAgentPlan&) const = default;
};

// Runs every request: builds it, checks it, picks a provider and sends it, once and to that provider alone. Without a
// provider's name it takes the default if that is ready and able, else the first that is.
//
// It keeps nothing between calls, and several may run at once. They wait for the keyring and the server, so they are
// for Background's long waits, and throw AIExecutionError or what the vault or the driver throws.
class AIExecutionCoordinator {
public:
    using Drivers = std::vector<std::shared_ptr<const AIProviderDriver>>;
    using Choice = std::optional<AIProviderID>;

    static const QString agentPlannerSystemPrompt;
    static Drivers defaultDrivers();
    // What plan() sends. Of a long context only the end.
    static QList<AIChatMessage> planConversation(const QString& goal, const QList<AIChatMessage>& context);

    explicit AIExecutionCoordinator(std::shared_ptr<AIProviderCoordinator> providers, Drivers = defaultDrivers());

    AIProviderResponse ask(const QString& prompt, const Choice& = {}, std::stop_token = {}) const;
    AIProviderResponse translate(
        const QString& text, const QString& targetLanguage, const Choice& = {}, std::stop_token = {}) const;
    AIProviderResponse analyzeScreenContext(const QString& ocrText, const QString& question,
        const std::optional<QString>& applicationName, const std::optional<QString>& windowTitle, const Choice& = {},
        std::stop_token = {}) const;
    AIProviderResponse chat(const QList<AIChatMessage>& messages, const Choice& = {}, std::stop_token = {}) const;
    // A text, and nothing is done about it.
    AIAgentPlan plan(
        const QString& goal, const QList<AIChatMessage>& context, const Choice& = {}, std::stop_token = {}) const;

    AIProviderResponse execute(const AIProviderRequest&, const Choice& = {}, std::stop_token = {}) const;

private:
    const std::shared_ptr<AIProviderCoordinator> m_providers;
    const Drivers m_drivers;
};

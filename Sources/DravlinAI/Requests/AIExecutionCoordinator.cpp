#include "Requests/AIExecutionCoordinator.h"

#include "Base/Reason.h"
#include "Drivers/AILocalOpenAICompatibleDriver.h"
#include "Drivers/AIRemoteOpenAICompatibleDriver.h"
#include "Providers/AIProviderCoordinator.h"
#include "Requests/AIAdvancedContextPolicy.h"
#include "Requests/AIConversationPolicy.h"

using namespace Qt::StringLiterals;
using enum AIExecutionError;

namespace {

AIProviderConfiguration namedProvider(const AIProviderCoordinator& providers, const AIProviderID& id,
    AIProviderCapability capability, const std::stop_token& stop)
{
    const QList<AIProviderConfiguration> all = providers.document().providers;
    const auto found = std::ranges::find(all, id, &AIProviderConfiguration::id);
    if (found == all.end())
        throw Error(providerNotFound);
    if (!providers.isReady(*found, stop))
        throw Error(providerNotReady);
    if (!found->capabilities.contains(capability))
        throw Error(unsupportedCapability);
    return *found;
}

// Of a provider that isn't ready, whose user may think that it is. Empty where nobody could mend it.
QString whatIsMissing(const AIProviderConfiguration& provider)
{
    const QString name = provider.displayName.simplified();
    if (!provider.isEnabled)
        return u"“%1” is disabled. Enable it in AI Providers."_s.arg(name);
    const bool lacksCredential = AIProviderStatus{provider, true}.isReady();
    return lacksCredential ? u"“%1” needs a credential. Add it in AI Providers."_s.arg(name) : QString();
}

AIProviderConfiguration usualProvider(
    const AIProviderCoordinator& providers, AIProviderCapability capability, const std::stop_token& stop)
{
    AIProviderDocument document = providers.document();
    std::ranges::stable_partition(
        document.providers, [&](const auto& provider) { return provider.id == document.defaultProviderID; });
    QString missing;
    for (const AIProviderConfiguration& provider : std::as_const(document.providers)) {
        if (!provider.capabilities.contains(capability))
            continue;
        if (providers.isReady(provider, stop))
            return provider;
        if (missing.isEmpty())
            missing = whatIsMissing(provider);
    }
    throw ErrorWithReason(noReadyProvider, {}, missing);
}

template <typename BuildPrompt>
AIProviderRequest textRequest(BuildPrompt buildPrompt)
{
    try {
        return AIProviderRequest::ofPrompt(buildPrompt(), AIProviderCapability::textGeneration);
    } catch (const Error<AIAdvancedContextPolicyError>&) {
        throw Error(invalidPrompt);
    }
}

}

const QString AIExecutionCoordinator::agentPlannerSystemPrompt =
    u"You are Dravlin Planner. Produce a concise, safe plan for the user's goal. You may reason about possible steps, "
    "but you cannot execute tools, shell commands, applications, files, window actions, or system actions in this "
    "milestone. Clearly separate planned actions from facts. Never claim that an action was executed."_s;

AIExecutionCoordinator::Drivers AIExecutionCoordinator::defaultDrivers()
{
    return {std::make_shared<AIRemoteOpenAICompatibleDriver>(), std::make_shared<AILocalOpenAICompatibleDriver>()};
}

QList<AIChatMessage> AIExecutionCoordinator::planConversation(const QString& goal, const QList<AIChatMessage>& context)
{
    QList<AIChatMessage> messages =
        context.last(std::min(context.size(), AIConversationPolicy::maximumVisibleMessages - 2));
    messages.prepend({AIChatRole::system, agentPlannerSystemPrompt});
    messages.append({AIChatRole::user, goal.trimmed()});
    return messages;
}

AIExecutionCoordinator::AIExecutionCoordinator(std::shared_ptr<AIProviderCoordinator> providers, Drivers drivers)
    : m_providers(std::move(providers)), m_drivers(std::move(drivers))
{
}

AIProviderResponse AIExecutionCoordinator::ask(const QString& prompt, const Choice& choice, std::stop_token stop) const
{
    return execute(AIProviderRequest::ofPrompt(prompt, AIProviderCapability::textGeneration), choice, stop);
}

AIProviderResponse AIExecutionCoordinator::translate(
    const QString& text, const QString& targetLanguage, const Choice& choice, std::stop_token stop) const
{
    const auto prompt = [&] { return AIAdvancedContextPolicy::translationPrompt(text, targetLanguage); };
    return execute(textRequest(prompt), choice, stop);
}

AIProviderResponse AIExecutionCoordinator::analyzeScreenContext(const QString& ocrText, const QString& question,
    const std::optional<QString>& applicationName, const std::optional<QString>& windowTitle, const Choice& choice,
    std::stop_token stop) const
{
    const auto prompt = [&] {
        return AIAdvancedContextPolicy::screenContextPrompt(ocrText, question, applicationName, windowTitle);
    };
    return execute(textRequest(prompt), choice, stop);
}

AIProviderResponse AIExecutionCoordinator::chat(
    const QList<AIChatMessage>& messages, const Choice& choice, std::stop_token stop) const
{
    AIConversationPolicy::validateChatContext(messages);
    return execute({messages, AIProviderCapability::chat}, choice, stop);
}

AIAgentPlan AIExecutionCoordinator::plan(
    const QString& goal, const QList<AIChatMessage>& context, const Choice& choice, std::stop_token stop) const
{
    if (goal.trimmed().isEmpty())
        throw Error(invalidPrompt);
    const AIProviderResponse response = chat(planConversation(goal, context), choice, stop);
    return {response.text, response.providerID, response.model};
}

AIProviderResponse AIExecutionCoordinator::execute(
    const AIProviderRequest& request, const Choice& choice, std::stop_token stop) const
{
    if (!AIProviderValidator::isValid(request))
        throw Error(invalidPrompt);
    const AIProviderConfiguration provider = choice ? namedProvider(*m_providers, *choice, request.capability, stop)
                                                    : usualProvider(*m_providers, request.capability, stop);
    const auto driver = std::ranges::find(m_drivers, provider.driverID, &AIProviderDriver::id);
    if (driver == m_drivers.end())
        throw Error(unsupportedDriver, {provider.driverID.rawValue});
    const auto credential = provider.requiresCredential() ? m_providers->credential(provider.id, stop) : std::nullopt;
    return (*driver)->perform(request, provider, credential, stop);
}

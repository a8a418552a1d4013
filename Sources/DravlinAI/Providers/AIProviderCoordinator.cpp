#include "Providers/AIProviderCoordinator.h"

#include "Providers/KeychainAICredentialVault.h"

std::shared_ptr<AIProviderCoordinator> AIProviderCoordinator::applicationSupport(const QString& bundleIdentifier)
{
    return std::make_shared<AIProviderCoordinator>(
        std::make_shared<AIProviderConfigurationStore>(AIProviderStorePaths::applicationSupport(bundleIdentifier)),
        std::make_shared<KeychainAICredentialVault>(KeychainAICredentialVault::defaultService));
}

AIProviderSnapshot AIProviderCoordinator::snapshot(std::stop_token stop) const
{
    AIProviderSnapshot snapshot{m_store->snapshot(), {}};
    for (const AIProviderConfiguration& provider : std::as_const(snapshot.document.providers)) {
        snapshot.statuses.append(
            {provider, provider.requiresCredential() && m_vault->containsCredential(provider.id, stop)});
    }
    return snapshot;
}

bool AIProviderCoordinator::isReady(const AIProviderConfiguration& provider, std::stop_token stop) const
{
    return AIProviderStatus{provider, true}.isReady()
        && (!provider.requiresCredential() || m_vault->containsCredential(provider.id, stop));
}

std::optional<QString> AIProviderCoordinator::credential(const AIProviderID& id, std::stop_token stop) const
{
    return m_vault->credential(id, stop);
}

AIProviderStatus AIProviderCoordinator::upsert(
    const AIProviderConfiguration& configuration, const std::optional<QString>& credential, std::stop_token stop)
{
    AIProviderValidator::validate(configuration);
    if (credential && !(configuration.requiresCredential() && AIProviderValidator::isValidCredential(*credential)))
        throw Error(AIProviderValidationError::invalidCredential);

    // A key that stays as it is isn't read, so nobody unlocks a keyring in order to rename a provider.
    if (configuration.requiresCredential() && !credential) {
        const bool hasCredential = m_vault->containsCredential(configuration.id, stop);
        if (configuration.isEnabled && !hasCredential)
            throw Error(AIProviderValidationError::invalidCredential);
        return {m_store->upsert(configuration), hasCredential};
    }

    const std::optional<QString> previous = m_vault->credential(configuration.id, stop);
    if (credential == previous)
        return {m_store->upsert(configuration), credential.has_value()};
    putCredential(credential, configuration.id, stop);
    try {
        return {m_store->upsert(configuration), credential.has_value()};
    } catch (const std::exception&) {
        try {
            putCredential(previous, configuration.id, stop);
        } catch (const std::exception& error) { // the caller is to hear what went wrong first
            qWarning("A provider's earlier key could not be put back: %s", error.what());
        }
        throw;
    }
}

void AIProviderCoordinator::putCredential(
    const std::optional<QString>& credential, const AIProviderID& id, const std::stop_token& stop)
{
    if (credential)
        m_vault->setCredential(*credential, id, stop);
    else
        m_vault->deleteCredential(id, stop);
}

void AIProviderCoordinator::setDefaultProvider(const std::optional<AIProviderID>& id)
{
    m_store->setDefaultProvider(id);
}

void AIProviderCoordinator::removeCredential(const AIProviderID& id, std::stop_token stop)
{
    m_store->disable(id);
    m_vault->deleteCredential(id, stop);
}

bool AIProviderCoordinator::deleteProvider(const AIProviderID& id, std::stop_token stop)
{
    m_vault->deleteCredential(id, stop); // first, since nothing would lead to a key without its record
    return m_store->remove(id);
}

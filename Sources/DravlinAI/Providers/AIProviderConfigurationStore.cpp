#include "Providers/AIProviderConfigurationStore.h"

namespace {

AIProviderConfiguration* find(AIProviderDocument& document, const AIProviderID& id)
{
    const auto found = std::ranges::find(document.providers, id, &AIProviderConfiguration::id);
    return found == document.providers.end() ? nullptr : &*found;
}

}

AIProviderConfigurationStore::AIProviderConfigurationStore(const AIProviderStorePaths& paths)
    : m_paths(paths),
      m_file(paths.documentURL(), AIProviderValidator::maximumDocumentBytes, AIProviderValidator::validate)
{
}

AIProviderDocument AIProviderConfigurationStore::snapshot() const
{
    const std::lock_guard lock(m_mutex);
    return m_file.document();
}

AIProviderConfiguration AIProviderConfigurationStore::upsert(AIProviderConfiguration configuration)
{
    const std::lock_guard lock(m_mutex);
    AIProviderDocument document = m_file.document();
    configuration.updatedAt = currentDate();
    if (AIProviderConfiguration* const stored = find(document, configuration.id)) {
        configuration.createdAt = stored->createdAt;
        *stored = configuration;
    } else {
        document.providers.append(configuration);
    }
    if (!document.defaultProviderID)
        document.defaultProviderID = configuration.id;
    m_file.replace(document);
    return configuration;
}

void AIProviderConfigurationStore::setDefaultProvider(const std::optional<AIProviderID>& id)
{
    const std::lock_guard lock(m_mutex);
    AIProviderDocument document = m_file.document();
    document.defaultProviderID = id;
    m_file.replace(document);
}

bool AIProviderConfigurationStore::remove(const AIProviderID& id)
{
    const std::lock_guard lock(m_mutex);
    AIProviderDocument document = m_file.document();
    if (document.providers.removeIf([&](const AIProviderConfiguration& provider) { return provider.id == id; }) == 0)
        return false;
    if (document.providers.isEmpty())
        document.defaultProviderID.reset();
    else if (document.defaultProviderID == id)
        document.defaultProviderID = document.providers.first().id;
    m_file.replace(document);
    return true;
}

void AIProviderConfigurationStore::disable(const AIProviderID& id)
{
    const std::lock_guard lock(m_mutex);
    AIProviderDocument document = m_file.document();
    AIProviderConfiguration* const provider = find(document, id);
    if (!provider)
        return;
    provider->isEnabled = false;
    provider->updatedAt = currentDate();
    m_file.replace(document);
}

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

AIProviderDocument AIProviderConfigurationStore::snapshot()
{
    const std::lock_guard lock(m_mutex);
    try {
        m_file.change([](const AIProviderDocument&) { return false; });
    } catch (const std::exception& error) {
        qWarning("The providers stay as they were: %s", error.what());
    }
    return m_file.document();
}

AIProviderConfiguration AIProviderConfigurationStore::upsert(AIProviderConfiguration configuration)
{
    const std::lock_guard lock(m_mutex);
    m_file.change([&](AIProviderDocument& document) {
        configuration.updatedAt = currentDate();
        if (AIProviderConfiguration* const stored = find(document, configuration.id)) {
            configuration.createdAt = stored->createdAt;
            *stored = configuration;
        } else {
            document.providers.append(configuration);
        }
        if (!document.defaultProviderID)
            document.defaultProviderID = configuration.id;
        return true;
    });
    return configuration;
}

void AIProviderConfigurationStore::setDefaultProvider(const std::optional<AIProviderID>& id)
{
    const std::lock_guard lock(m_mutex);
    m_file.change([&](AIProviderDocument& document) {
        document.defaultProviderID = id;
        return true;
    });
}

bool AIProviderConfigurationStore::remove(const AIProviderID& id)
{
    const std::lock_guard lock(m_mutex);
    return m_file.change([&](AIProviderDocument& document) {
        const auto isMeant = [&](const AIProviderConfiguration& provider) { return provider.id == id; };
        if (document.providers.removeIf(isMeant) == 0)
            return false;
        if (document.providers.isEmpty())
            document.defaultProviderID.reset();
        else if (document.defaultProviderID == id)
            document.defaultProviderID = document.providers.first().id;
        return true;
    });
}

void AIProviderConfigurationStore::disable(const AIProviderID& id)
{
    const std::lock_guard lock(m_mutex);
    m_file.change([&](AIProviderDocument& document) {
        AIProviderConfiguration* const provider = find(document, id);
        if (provider) {
            provider->isEnabled = false;
            provider->updatedAt = currentDate();
        }
        return provider != nullptr;
    });
}

#pragma once

#include "Providers/AICredentialVault.h"
#include "Providers/AIProviderConfigurationStore.h"

struct AIProviderSnapshot {
    AIProviderDocument document;
    QList<AIProviderStatus> statuses; // one for each of its providers, in their order
};

// The providers and their keys, which change together. It throws what the store and the vault throw.
//
// It has no lock of its own, or one change at a keyring's prompt would hold up every request. So whoever changes
// providers makes one change at a time.
class AIProviderCoordinator {
public:
    AIProviderCoordinator(std::shared_ptr<AIProviderConfigurationStore> store, std::shared_ptr<AICredentialVault> vault)
        : m_store(std::move(store)), m_vault(std::move(vault))
    {
    }
    // The user's own. The keyring isn't touched yet.
    static std::shared_ptr<AIProviderCoordinator> applicationSupport(
        const QString& bundleIdentifier = UserFolders::dravlin);

    AIProviderSnapshot snapshot(std::stop_token = {}) const;
    AIProviderDocument document() const { return m_store->snapshot(); } // without the keyring
    // Whether it can take requests now. The keyring, which may hang, is asked only where nothing else is missing.
    bool isReady(const AIProviderConfiguration&, std::stop_token = {}) const;
    std::optional<QString> credential(const AIProviderID&, std::stop_token = {}) const;

    // Without a key the stored one stays, unless the driver takes none. Where the record can't be saved, the key
    // is put back as it was.
    AIProviderStatus upsert(
        const AIProviderConfiguration&, const std::optional<QString>& credential, std::stop_token = {});
    void setDefaultProvider(const std::optional<AIProviderID>&);
    void removeCredential(const AIProviderID&, std::stop_token = {}); // and disables the provider
    bool deleteProvider(const AIProviderID&, std::stop_token = {}); // whether it was there

private:
    void putCredential(const std::optional<QString>& credential, const AIProviderID&, const std::stop_token&);

    const std::shared_ptr<AIProviderConfigurationStore> m_store;
    const std::shared_ptr<AICredentialVault> m_vault;
};

#pragma once

#include "Providers/AICredentialVault.h"

// Keeps the keys in the desktop's keyring, and remembers none of them.
class KeychainAICredentialVault final : public AICredentialVault {
public:
    static constexpr QLatin1StringView defaultService{"com.quenzel.dravlin.ai-provider.v1"};

    explicit KeychainAICredentialVault(const QString& service) : m_service(service) { }

    std::optional<QString> credential(const AIProviderID&, std::stop_token = {}) const override;
    bool containsCredential(const AIProviderID&, std::stop_token = {}) const override;
    void setCredential(const QString& credential, const AIProviderID&, std::stop_token = {}) override;
    void deleteCredential(const AIProviderID&, std::stop_token = {}) override;

private:
    const QString m_service;
};

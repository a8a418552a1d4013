#pragma once

#include "Providers/AIProviderConfiguration.h"

#include <stop_token>

// None of them carries a key.
enum class AICredentialVaultError {
    keychainStatus, // carries what the keyring reported
    invalidEncoding,
    unsupportedPlatform // there is no keyring to store a key in
};

// One key for each provider. A call may wait for the user to unlock it; a stop ends the wait with an error.
class AICredentialVault {
public:
    virtual ~AICredentialVault() = default;

    virtual std::optional<QString> credential(const AIProviderID&, std::stop_token = {}) const = 0;
    virtual bool containsCredential(const AIProviderID&, std::stop_token = {}) const = 0; // unlocks nothing
    // Exactly as given, blanks included. Throws invalidCredential for what can be no key.
    virtual void setCredential(const QString& credential, const AIProviderID&, std::stop_token = {}) = 0;
    virtual void deleteCredential(const AIProviderID&, std::stop_token = {}) = 0; // if there is one
};

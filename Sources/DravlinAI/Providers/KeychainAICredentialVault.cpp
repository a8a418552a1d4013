#include "Providers/KeychainAICredentialVault.h"

#include "Base/Reason.h"
#include "Providers/AIProviderValidator.h"
#include "System/Keyring.h"
#include "Text/Utf8.h"

using namespace Qt::StringLiterals;
using enum AICredentialVaultError;

namespace {

template <typename Call>
auto withVaultErrors(Call call)
{
    try {
        return call();
    } catch (const Error<KeyringError>& error) {
        if (error.kind == KeyringError::unavailable)
            throw Error(unsupportedPlatform);
        throw ErrorWithReason(keychainStatus, {error.name()}, error.sentence().value_or(QString()));
    }
}

}

std::optional<QString> KeychainAICredentialVault::credential(const AIProviderID& id, std::stop_token stop) const
{
    const auto secret = withVaultErrors([&] { return Keyring::secret({m_service, id.rawValue}, stop); });
    if (!secret)
        return std::nullopt;
    const auto text = decodeUtf8(*secret);
    if (!text)
        throw Error(invalidEncoding);
    return text;
}

bool KeychainAICredentialVault::containsCredential(const AIProviderID& id, std::stop_token stop) const
{
    return withVaultErrors([&] { return Keyring::contains({m_service, id.rawValue}, stop); });
}

void KeychainAICredentialVault::setCredential(const QString& credential, const AIProviderID& id, std::stop_token stop)
{
    AIProviderValidator::validateCredential(credential);
    if (!credential.isValidUtf16())
        throw Error(invalidEncoding);
    withVaultErrors([&] {
        Keyring::store({m_service, id.rawValue}, u"Dravlin AI provider"_s, credential.toUtf8(), stop);
    });
}

void KeychainAICredentialVault::deleteCredential(const AIProviderID& id, std::stop_token stop)
{
    withVaultErrors([&] { Keyring::remove({m_service, id.rawValue}, stop); });
}

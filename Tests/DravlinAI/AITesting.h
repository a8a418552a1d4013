#pragma once

#include "Providers/AIProviderCoordinator.h"
#include "Providers/KeychainAICredentialVault.h"
#include "Requests/AIExecutionCoordinator.h"
#include "Support/ModelServer.h"
#include "Support/Testing.h"

#include <QTemporaryDir>

// Both are on, and keep all rules.
inline AIProviderConfiguration localProvider(
    const QString& id = QStringLiteral("local"), const QString& endpoint = QStringLiteral("http://localhost:1/v1"))
{
    return {.id = {id},
        .displayName = id,
        .driverID = AIProviderDriverID::localOpenAICompatible,
        .endpoint = endpoint,
        .model = QStringLiteral("small"),
        .isEnabled = true};
}

inline AIProviderConfiguration remoteProvider(
    const QString& id = QStringLiteral("remote"), const QString& endpoint = QStringLiteral("https://ai.example/v1"))
{
    AIProviderConfiguration provider = localProvider(id, endpoint);
    provider.driverID = AIProviderDriverID::remoteOpenAICompatible;
    provider.outboundDisclosureAcceptedAt = currentDate();
    return provider;
}

template <typename Value, typename Member, typename Other>
Value with(Value value, Member Value::*member, const Other& other)
{
    value.*member = other;
    return value;
}

// How the work ends: the name of its error with what that carries, or "fine".
template <typename Work>
std::string outcomeOf(Work work)
{
    try {
        work();
    } catch (const AnyError& error) {
        return error.name().toStdString();
    }
    return "fine";
}

// Providers of its own. Their keys are in the real keyring, which only a test with a desktop has.
class AITesting : public testing::Test {
protected:
    void addLocal(const TestServer& server, const QString& id = QStringLiteral("local"))
    {
        providers->upsert(localProvider(id, server.address(u'/' + id).text()), std::nullopt);
    }

    // From now on the file can't be replaced, whoever runs the test.
    void spoilFile()
    {
        ASSERT_TRUE(QFile::remove(paths.documentURL()));
        Files::createFolder(paths.documentURL());
    }

    const QTemporaryDir folder;
    const AIProviderStorePaths paths{folder.filePath(QStringLiteral("AI"))};
    const std::shared_ptr<AIProviderConfigurationStore> store = std::make_shared<AIProviderConfigurationStore>(paths);
    const std::shared_ptr<AICredentialVault> vault = std::make_shared<KeychainAICredentialVault>(newLowerCaseUUID());
    const std::shared_ptr<AIProviderCoordinator> providers = std::make_shared<AIProviderCoordinator>(store, vault);
    const std::shared_ptr<AIExecutionCoordinator> execution = std::make_shared<AIExecutionCoordinator>(providers);
};

#pragma once

#include "Providers/AIProviderCoordinator.h"
#include "Providers/KeychainAICredentialVault.h"
#include "SelfChecks/Fixtures.h"

// A provider file and a service in the keyring that nobody else uses.
struct AIFixture {
    AIFixture(const QString& folderPrefix, const QString& serviceKind)
        : folder(FixtureFolder::temporary(folderPrefix)),
          vault(std::make_shared<KeychainAICredentialVault>(
              QStringLiteral("com.quenzel.dravlin.acceptance.%1.%2").arg(serviceKind, newUpperCaseUUID()))),
          providers(
              std::make_shared<AIProviderCoordinator>(std::make_shared<AIProviderConfigurationStore>(paths()), vault))
    {
    }

    AIProviderStorePaths paths() const { return {folder.path()}; }

    // Saves a local provider as the default, and tells whether it is ready.
    bool addLocalDefault(const QString& id, const QString& endpoint) const
    {
        const AIProviderConfiguration provider{.id = {id},
            .displayName = QStringLiteral("Acceptance Local AI"),
            .driverID = AIProviderDriverID::localOpenAICompatible,
            .endpoint = endpoint,
            .model = QStringLiteral("acceptance-ai-model"),
            .isEnabled = true};
        const AIProviderStatus status = providers->upsert(provider, std::nullopt);
        providers->setDefaultProvider(status.id());
        return status.isReady();
    }

    const FixtureFolder folder;
    const std::shared_ptr<AICredentialVault> vault;
    const std::shared_ptr<AIProviderCoordinator> providers;
};

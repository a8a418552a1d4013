#include "Shell/OpenServices.h"

#include "Base/Background.h"
#include "Catalogs/ExtensionCatalog.h"
#include "Catalogs/ExtensionHostClient.h"
#include "FileSearch/FileSearchProvider.h"
#include "Integrations/ClipboardHistory.h"
#include "Providers/AIProviderCoordinator.h"
#include "Requests/AIExecutionCoordinator.h"
#include "Search/ApplicationCatalog.h"
#include "Shell/StartOrLog.h"

#include <QCoreApplication>

namespace {

// Else the first keystroke would wait until all folders are walked and all desktop entries are read.
void warmUp(const LauncherServices& services)
{
    services.fileSearchProvider->primeIndex();
    const auto read = [catalog = services.applicationCatalog](std::stop_token) { catalog->allApplications(); };
    Background::run(qApp, Background::Kind::computation, read, [](std::future<void>) {}).letFinish();
}

}

LauncherServices openServices()
{
    LauncherServices services;
    services.storage = startOrLog("Clipboard history initialization failed", openClipboardHistory);
    services.extensionCatalog = std::make_shared<ExtensionCatalog>(ExtensionCatalogPaths::applicationSupport());
    services.extensionHostClient = std::make_shared<ExtensionHostClient>(services.extensionCatalog);
    services.aiProviderCoordinator = startOrLog(
        "AI provider settings initialization failed", [] { return AIProviderCoordinator::applicationSupport(); });
    if (services.aiProviderCoordinator)
        services.aiExecutionCoordinator = std::make_shared<AIExecutionCoordinator>(services.aiProviderCoordinator);
    warmUp(services);
    return services;
}

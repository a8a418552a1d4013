#include "Shell/OpenServices.h"

#include "Actions/BuiltinCommands.h"
#include "Archives/DravlinUserDataArchiveCoordinator.h"
#include "Background/Background.h"
#include "Catalogs/ExtensionCatalog.h"
#include "Catalogs/SDKExtensionCatalog.h"
#include "Commands/CommandRegistry.h"
#include "Documents/ProductivityStore.h"
#include "Documents/WindowLayoutStore.h"
#include "Documents/WorkflowStore.h"
#include "Documents/WorkspaceStore.h"
#include "FileSearch/FileSearchProvider.h"
#include "Hosts/ExtensionHostClient.h"
#include "Hosts/SDKExtensionHostClient.h"
#include "Providers/AIProviderCoordinator.h"
#include "Recording/ClipboardHistory.h"
#include "Requests/AIExecutionCoordinator.h"
#include "Search/ApplicationCatalog.h"
#include "Shell/StartOrLog.h"

#include <QCoreApplication>
#include <QTimer>

#include <future>

namespace {

template <typename Store>
std::shared_ptr<Store> openStore(const char* failure)
{
    return startOrLog(failure, [] { return std::make_shared<Store>(DocumentStorePaths<Store>::applicationSupport()); });
}

struct UserDocuments {
    std::shared_ptr<WorkspaceStore> workspace;
    std::shared_ptr<WindowLayoutStore> windowLayouts;
    std::shared_ptr<ProductivityStore> productivity;
};

// The start has to wait for them, or the panel could be seen without the stored preferences.
std::future<UserDocuments> openDocuments()
{
    return std::async(std::launch::async, [] {
        auto productivity =
            std::async(std::launch::async, openStore<ProductivityStore>, "Productivity storage initialization failed");
        return UserDocuments{openStore<WorkspaceStore>("Workspace storage initialization failed"),
            openStore<WindowLayoutStore>("Window layout storage initialization failed"), productivity.get()};
    });
}

void adopt(const UserDocuments& documents, LauncherServices& services)
{
    services.productivityStore = documents.productivity;
    services.windowLayoutStore = documents.windowLayouts;
    services.workspaceStore = documents.workspace;
    if (services.workspaceStore && services.productivityStore && services.windowLayoutStore) {
        services.userDataArchiveCoordinator = std::make_shared<DravlinUserDataArchiveCoordinator>(
            services.workspaceStore, services.productivityStore, services.windowLayoutStore);
    }
}

void primeIndex(const auto& store)
{
    if (!store)
        return;
    const auto build = [store](std::stop_token) { store->searchIndex(); };
    QTimer::singleShot(0, qApp, [build] { // when the start no longer needs the processors
        Background::run(qApp, Background::Kind::computation, build).letFinish();
    });
}

// Else the first keystroke would wait until all folders are walked, all desktop entries read and all records indexed.
void warmUp(const LauncherServices& services)
{
    services.fileSearchProvider->primeIndex();
    const auto read = [catalog = services.applicationCatalog](std::stop_token) { catalog->allApplications(); };
    Background::run(qApp, Background::Kind::computation, read).letFinish();
    primeIndex(services.productivityStore);
    primeIndex(services.workspaceStore);
}

}

LauncherServices openServices(const std::function<void()>& meanwhile)
{
    auto documents = openDocuments();
    LauncherServices services;
    services.commands = std::make_shared<CommandRegistry>(BuiltinCommands::prototype());
    services.storage = startOrLog("Clipboard history initialization failed", openClipboardHistory);
    services.workflowStore =
        startOrLog("Workflow storage initialization failed", [] { return WorkflowStore::applicationSupport(); });
    services.extensionCatalog = startOrLog("Extension catalog initialization failed",
        [] { return std::make_shared<ExtensionCatalog>(ExtensionCatalogPaths::applicationSupport()); });
    if (services.extensionCatalog)
        services.extensionHostClient = std::make_shared<ExtensionHostClient>(services.extensionCatalog);
    services.sdkExtensionCatalog = startOrLog("SDK extension catalog initialization failed",
        [] { return std::make_shared<SDKExtensionCatalog>(SDKExtensionCatalogPaths::applicationSupport()); });
    if (services.sdkExtensionCatalog)
        services.sdkExtensionHostClient = std::make_shared<SDKExtensionHostClient>(services.sdkExtensionCatalog);
    services.aiProviderCoordinator = startOrLog(
        "AI provider settings initialization failed", [] { return AIProviderCoordinator::applicationSupport(); });
    if (services.aiProviderCoordinator)
        services.aiExecutionCoordinator = std::make_shared<AIExecutionCoordinator>(services.aiProviderCoordinator);
    meanwhile();
    adopt(documents.get(), services);
    warmUp(services);
    return services;
}

#pragma once

#include <memory>

class AIExecutionCoordinator;
class AIProviderCoordinator;
class ApplicationCatalog;
class ApplicationUsageStore;
class ClipboardStorage;
class CommandRegistry;
class DravlinUserDataArchiveCoordinator;
class ExtensionCatalog;
class ExtensionHostClient;
class FileSearchProvider;
class FileUsageStore;
class PreferenceWriter;
class ProductivityStore;
class SDKExtensionCatalog;
class SDKExtensionHostClient;
class WindowLayoutStore;
class WorkflowStore;
class WorkspaceStore;

// What the launcher searches and acts on. All of them answer on any thread.
struct LauncherServices {
    LauncherServices(); // with those that are always there

    std::shared_ptr<CommandRegistry> commands; // built in; the shell registers them
    std::shared_ptr<ApplicationCatalog> applicationCatalog;
    std::shared_ptr<ApplicationUsageStore> applicationUsage;
    std::shared_ptr<FileSearchProvider> fileSearchProvider;
    std::shared_ptr<FileUsageStore> fileUsage;
    std::shared_ptr<PreferenceWriter> preferenceWriter;

    // The shell opens these. One that failed to open is null: its area is unavailable, and everything else works.
    std::shared_ptr<ClipboardStorage> storage;
    std::shared_ptr<ProductivityStore> productivityStore;
    std::shared_ptr<WindowLayoutStore> windowLayoutStore;
    std::shared_ptr<WorkspaceStore> workspaceStore;
    std::shared_ptr<WorkflowStore> workflowStore;
    std::shared_ptr<DravlinUserDataArchiveCoordinator> userDataArchiveCoordinator; // needs all three
    std::shared_ptr<ExtensionCatalog> extensionCatalog;
    std::shared_ptr<ExtensionHostClient> extensionHostClient; // each of the two needs its catalog
    std::shared_ptr<SDKExtensionCatalog> sdkExtensionCatalog;
    std::shared_ptr<SDKExtensionHostClient> sdkExtensionHostClient;
    std::shared_ptr<AIProviderCoordinator> aiProviderCoordinator;
    std::shared_ptr<AIExecutionCoordinator> aiExecutionCoordinator; // both or neither
};

#pragma once

#include "Archives/DravlinUserDataArchiveCodec.h"

#include <memory>
#include <mutex>

class ProductivityStore;
class WindowLayoutStore;
class WorkspaceStore;

// Carries the documents of the three stores into a user-data archive and back. Throws what the codec throws.
class DravlinUserDataArchiveCoordinator {
public:
    DravlinUserDataArchiveCoordinator(std::shared_ptr<WorkspaceStore> workspaceStore,
        std::shared_ptr<ProductivityStore> productivityStore, std::shared_ptr<WindowLayoutStore> windowLayoutStore);

    void exportArchive(const QString& path) const;
    DravlinUserDataImportPreview previewImport(const QString& path) const;

    // Where one of the stores can't take its document, all get their earlier ones back, and this throws importFailed.
    DravlinUserDataImportPreview importReplacingCurrentData(const QString& path);

private:
    DravlinUserDataArchivePayload latest() const;

    const std::shared_ptr<WorkspaceStore> m_workspaceStore;
    const std::shared_ptr<ProductivityStore> m_productivityStore;
    const std::shared_ptr<WindowLayoutStore> m_windowLayoutStore;
    mutable std::mutex m_mutex;
};

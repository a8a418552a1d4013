#include "Archives/DravlinUserDataArchiveCoordinator.h"

#include "Documents/ProductivityStore.h"
#include "Documents/WindowLayoutStore.h"
#include "Documents/WorkspaceStore.h"

namespace {

bool tryToReplace(auto& store, const auto& document)
{
    try {
        store.replaceDocument(document);
        return true;
    } catch (const AnyError&) {
        return false;
    }
}

}

DravlinUserDataArchiveCoordinator::DravlinUserDataArchiveCoordinator(std::shared_ptr<WorkspaceStore> workspaceStore,
    std::shared_ptr<ProductivityStore> productivityStore, std::shared_ptr<WindowLayoutStore> windowLayoutStore)
    : m_workspaceStore(std::move(workspaceStore)), m_productivityStore(std::move(productivityStore)),
      m_windowLayoutStore(std::move(windowLayoutStore))
{
}

void DravlinUserDataArchiveCoordinator::exportArchive(const QString& path) const
{
    const std::scoped_lock lock(m_mutex);
    DravlinUserDataArchiveCodec::write(latest(), path);
}

DravlinUserDataImportPreview DravlinUserDataArchiveCoordinator::previewImport(const QString& path) const
{
    return DravlinUserDataImportPreview(DravlinUserDataArchiveCodec::read(path));
}

DravlinUserDataImportPreview DravlinUserDataArchiveCoordinator::importReplacingCurrentData(const QString& path)
{
    const std::scoped_lock lock(m_mutex);
    const DravlinUserDataArchivePayload imported = DravlinUserDataArchiveCodec::read(path);
    const DravlinUserDataArchivePayload before = latest();
    if (tryToReplace(*m_workspaceStore, imported.workspace) && tryToReplace(*m_productivityStore, imported.productivity)
        && tryToReplace(*m_windowLayoutStore, imported.windowLayouts))
        return DravlinUserDataImportPreview(imported);

    // Backwards: where the disk has run full, each step back then needs only the room that its step forward had.
    tryToReplace(*m_windowLayoutStore, before.windowLayouts);
    tryToReplace(*m_productivityStore, before.productivity);
    tryToReplace(*m_workspaceStore, before.workspace);
    throw Error(DravlinUserDataArchiveError::importFailed);
}

DravlinUserDataArchivePayload DravlinUserDataArchiveCoordinator::latest() const
{
    return {m_workspaceStore->latest(), m_productivityStore->latest(), m_windowLayoutStore->latest()};
}

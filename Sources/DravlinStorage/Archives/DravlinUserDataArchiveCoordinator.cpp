#include "Archives/DravlinUserDataArchiveCoordinator.h"

#include "Base/Reason.h"
#include "Documents/ProductivityStore.h"
#include "Documents/WindowLayoutStore.h"
#include "Documents/WorkspaceStore.h"

namespace {

void putBack(auto& store, const auto& document)
{
    try {
        store.replaceDocument(document);
    } catch (const AnyError& error) {
        qWarning("A document couldn't be put back after a failed import: %s", error.what());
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
    try {
        m_workspaceStore->replaceDocument(imported.workspace);
        m_productivityStore->replaceDocument(imported.productivity);
        m_windowLayoutStore->replaceDocument(imported.windowLayouts);
        return DravlinUserDataImportPreview(imported);
    } catch (const AnyError& error) {
        // Backwards: where the disk has run full, each step back then needs only the room that its step forward had.
        putBack(*m_windowLayoutStore, before.windowLayouts);
        putBack(*m_productivityStore, before.productivity);
        putBack(*m_workspaceStore, before.workspace);
        throw ErrorWithReason(DravlinUserDataArchiveError::importFailed, {}, errorSentence(error, {}));
    }
}

DravlinUserDataArchivePayload DravlinUserDataArchiveCoordinator::latest() const
{
    return {m_workspaceStore->latest(), m_productivityStore->latest(), m_windowLayoutStore->latest()};
}

#include "Archives/PersonalStableArchiveCoordinator.h"

#include "Archives/PersonalStableArchiveFolder.h"
#include "Base/UUID.h"
#include "Clipboard/ClipboardStorage.h"
#include "Documents/ProductivityStore.h"
#include "Documents/WindowLayoutStore.h"
#include "Documents/WorkspaceStore.h"

#include <QDir>
#include <QScopeGuard>

using namespace Qt::StringLiterals;
using enum PersonalStableArchiveError;
namespace Folder = PersonalStableArchiveFolder;

namespace {

// Laid out like a live history, so that a copy of it is one.
ClipboardStoragePaths clipboardIn(const QString& root) { return ClipboardStoragePaths(root + "/Clipboard"_L1); }
QString userDataIn(const QString& root) { return root + "/UserData/dravlin-user-data.json"_L1; }

void createFolderFor(const QString& path) { Files::createFolder(QFileInfo(path).path()); }

// Without a slash at the end, behind which a link would pass for the folder that it leads to.
QFileInfo itemAt(const QString& path) { return QFileInfo(QDir::cleanPath(QDir(path).absolutePath())); }

void ensureEmptyTarget(const QString& path)
{
    const QFileInfo target = itemAt(path);
    if (target.isSymLink())
        throw Error(symlinkRejected, {target.fileName()});
    if (!target.exists())
        return;
    constexpr auto everything = QDir::AllEntries | QDir::Hidden | QDir::System | QDir::NoDotAndDotDot;
    if (!target.isDir() || !QDir(path).isEmpty(everything))
        throw Error(nonEmptyRestoreTarget, {target.fileName()});
    if (!QDir().rmdir(target.filePath())) // it comes back for the user alone
        throw Error(FileError::unwritable, {path});
}

ClipboardStorageHealth restoreClipboard(const QString& archive, const QString& root)
{
    Folder::copy(clipboardIn(archive).root, root);
    const ClipboardStorage storage{ClipboardStoragePaths(root)};
    const ClipboardStorageHealth health = storage.health();
    if (!health.isHealthy())
        throw Error(restoredClipboardUnhealthy);
    for (const AttachmentHealthRecord& record : storage.verifyAttachments()) {
        if (!std::holds_alternative<AttachmentAvailable>(record.integrity))
            throw Error(restoredAttachmentUnavailable);
    }
    return health;
}

template <typename Store, typename Document>
Document restoreDocument(const Document& document, const QString& root)
{
    Store store{DocumentStorePaths<Store>(root)};
    store.replaceDocument(document);
    return store.snapshot();
}

}

PersonalStableArchiveCoordinator::PersonalStableArchiveCoordinator(std::shared_ptr<ClipboardStorage> clipboardStorage,
    std::shared_ptr<WorkspaceStore> workspaceStore, std::shared_ptr<ProductivityStore> productivityStore,
    std::shared_ptr<WindowLayoutStore> windowLayoutStore)
    : m_clipboardStorage(std::move(clipboardStorage)),
      m_userDataCoordinator(std::move(workspaceStore), std::move(productivityStore), std::move(windowLayoutStore))
{
}

PersonalStableArchiveValidation PersonalStableArchiveCoordinator::createBackup(
    const QString& destination, Date now) const
{
    const QFileInfo place = itemAt(destination);
    if (place.exists() || place.isSymLink())
        throw Error(destinationExists);

    const QString staging = place.dir().filePath(".dravlin-stable-"_L1 + newLowerCaseUUID());
    Files::createFolder(staging);
    const auto removal = qScopeGuard([&staging] { QDir(staging).removeRecursively(); });
    fill(staging, now);
    const PersonalStableArchiveValidation validation = validateArchive(staging);
    if (!QDir().rename(staging, place.filePath())) // replaces nothing that has come meanwhile
        throw Error(FileError::unwritable, {destination});
    return validation;
}

void PersonalStableArchiveCoordinator::fill(const QString& root, Date now) const
{
    const ClipboardStorageBackup backup = m_clipboardStorage->createBackup(now);
    const ClipboardStoragePaths clipboard = clipboardIn(root);
    const QFileInfo database(backup.database);
    createFolderFor(clipboard.database);
    Files::copyBelow(database.path(), database.fileName(), database.size(), clipboard.database);
    Folder::copy(backup.attachments, clipboard.attachments);

    createFolderFor(userDataIn(root));
    m_userDataCoordinator.exportArchive(userDataIn(root));

    const PersonalStableArchiveManifest manifest{.createdAt = now,
        .clipboardSchemaVersion = m_clipboardStorage->health().schemaVersion,
        .userDataArchiveFormatVersion = DravlinUserDataArchiveCodec::archiveFormatVersion,
        .files = Folder::collectFileEntries(root)};
    Files::write(root + u'/' + manifest.fileName, Json::encode(manifest, Json::Layout::indented));
}

PersonalStableArchiveValidation PersonalStableArchiveCoordinator::validateArchive(const QString& archive)
{
    return Folder::validate(archive);
}

PersonalStableRestoreResult PersonalStableArchiveCoordinator::restoreToFreshRoots(
    const QString& archive, const PersonalStableRestoreRoots& roots)
{
    const QString root = itemAt(archive).filePath(); // as validation reads it, where ".." leads through no link
    validateArchive(root);
    for (const QString& target :
        {roots.clipboardRoot, roots.workspaceRoot, roots.productivityRoot, roots.windowLayoutRoot})
        ensureEmptyTarget(target);

    const ClipboardStorageHealth clipboard = restoreClipboard(root, roots.clipboardRoot);
    const DravlinUserDataArchivePayload payload = DravlinUserDataArchiveCodec::read(userDataIn(root));
    const auto workspace = restoreDocument<WorkspaceStore>(payload.workspace, roots.workspaceRoot);
    const auto productivity = restoreDocument<ProductivityStore>(payload.productivity, roots.productivityRoot);
    const auto windowLayouts = restoreDocument<WindowLayoutStore>(payload.windowLayouts, roots.windowLayoutRoot);
    return {clipboard.itemCount, clipboard.attachmentCount, workspace.notes.size(), productivity.quicklinks.size(),
        productivity.snippets.size(), windowLayouts.layouts.size()};
}

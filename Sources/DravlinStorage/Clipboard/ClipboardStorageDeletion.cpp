#include "Clipboard/ClipboardStorage.h"

#include "Base/Files.h"

ClipboardHistoryMutationResult ClipboardStorage::deleteItem(const QString& id)
{
    const Descriptor ours = turn();
    return removeFiles(m_repository.deleteItem(id));
}

ClipboardHistoryMutationResult ClipboardStorage::clearHistory(const ClipboardDeleteCriteria& criteria)
{
    const Descriptor ours = turn();
    return removeFiles(m_repository.clearHistory(criteria));
}

ClipboardHistoryMutationResult ClipboardStorage::applyRetention(const ClipboardRetentionPolicy& policy, Date now)
{
    const Descriptor ours = turn();
    return removeFiles(m_repository.applyRetention(policy, now));
}

// The items are gone already, so a file that resists is no reason to fail.
ClipboardHistoryMutationResult ClipboardStorage::removeFiles(const RepositoryHistoryDeleteResult& deleted)
{
    QStringList removedPaths;
    QStringList orphanedPaths;
    for (const StoredAttachmentRecord& attachment : deleted.attachmentsToRemove) {
        try {
            m_attachmentStore.remove(attachment.relativePath);
            removedPaths.append(attachment.relativePath);
        } catch (const AnyError&) {
            orphanedPaths.append(attachment.relativePath);
        }
    }
    return ClipboardHistoryMutationResult(deleted.deletedItemCount, removedPaths, orphanedPaths);
}

OrphanCleanupResult ClipboardStorage::cleanupOrphanFiles()
{
    const Descriptor ours = turn();
    const QSet<QString> orphans = m_attachmentStore.allStoredRelativePaths() - m_repository.referencedAttachmentPaths();
    const OrphanCleanupResult result(orphans.values());
    for (const QString& relativePath : result.removedPaths)
        m_attachmentStore.remove(relativePath);
    return result;
}

QList<AttachmentHealthRecord> ClipboardStorage::verifyAttachments() const
{
    QList<AttachmentHealthRecord> records;
    for (const StoredAttachmentRecord& attachment : m_repository.attachmentRecords()) {
        const AttachmentIntegrity integrity =
            m_attachmentStore.verify(attachment.relativePath, attachment.checksum, attachment.byteSize);
        // What was deleted meanwhile isn't missing.
        if (std::holds_alternative<AttachmentAvailable>(integrity) || m_repository.attachment(attachment.id))
            records.append({attachment, integrity});
    }
    return records;
}

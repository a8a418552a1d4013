#pragma once

#include "Base/Descriptor.h"
#include "Clipboard/AttachmentStore.h"
#include "Clipboard/ClipboardCopyBackPayload.h"
#include "Clipboard/ClipboardFingerprinter.h"
#include "Clipboard/ClipboardStorageBackup.h"
#include "Clipboard/ClipboardStoragePaths.h"
#include "Clipboard/SQLiteClipboardRepository.h"

#include <atomic>
#include <mutex>

// The clipboard history: the one way to its database and its files. Calls block, may come from any thread, and any
// number of processes may have the same history open. Nothing ever leaves it unless somebody asks.
//
// What adds or removes files runs one at a time, in all processes together: persist, deleteItem, clearHistory,
// applyRetention, cleanupOrphanFiles and createBackup. Else a new file could pass for an orphan before its row is
// there. No other call waits for these, so a search never waits for a save, nor a save for a search.
//
// A user may delete the files at any time: then the history is empty, and goes on.
//
// Throws DatabaseError, FileError, AttachmentStoreError or ClipboardStorageError. A change that throws is undone.
class ClipboardStorage {
public:
    explicit ClipboardStorage(const ClipboardStoragePaths& paths);
    static ClipboardStorage applicationSupport(const QString& bundleIdentifier);

    const ClipboardStoragePaths& paths() const { return m_paths; }

    // When it returns, rows and files survive whatever happens.
    ClipboardPersistResult persist(const ClipboardCaptureEvent& event);
    // Whether that failed the last time.
    bool isMissingLastCopy() const { return m_isMissingLastCopy; }
    // Of all items; 1970 for an empty history.
    Date lastCapturedAt() const { return m_repository.lastCapturedAt(); }

    std::optional<StoredClipboardItem> item(const QString& id) const { return m_repository.item(id); }
    QList<StoredClipboardItem> search(const ClipboardSearchQuery& query) const { return m_repository.search(query); }
    // The same with only the beginnings of long texts, which are given to `readLongText` as a whole.
    QList<StoredClipboardItem> list(
        const ClipboardSearchQuery& query, const ClipboardSearch::LongTextReader& readLongText = {}) const
    {
        return m_repository.list(query, readLongText);
    }

    // Nothing when there is no such item; the second also when it has no text. When that text then comes back as a
    // copy, it counts for the item: a second row would look the same, and paste without the formatting. The words of a
    // picture get a row of their own.
    std::optional<ClipboardCopyBackPayload> copyBackPayload(const QString& id) const;
    std::optional<ClipboardCopyBackPayload> plainTextCopyBackPayload(const QString& id) const;

    // These answer whether there is such an item; the last one, whether it is an image.
    bool markUsed(const QString& id, Date usedAt) { return m_repository.markUsed(id, usedAt); }
    bool setPinned(const QString& id, bool pinned) { return m_repository.setPinned(id, pinned); }
    bool setFavorite(const QString& id, bool favorite) { return m_repository.setFavorite(id, favorite); }
    bool updateOCREnrichment(
        const QString& id, ClipboardEnrichmentState state, const std::optional<QString>& searchableOCRText)
    {
        return m_repository.updateOCREnrichment(id, state, searchableOCRText);
    }
    // Images that nobody has looked for text in, newest first: 1 to 256 of them.
    QList<StoredClipboardItem> itemsNeedingOCREnrichment(qint64 limit) const
    {
        return m_repository.itemsNeedingOCREnrichment(std::clamp<qint64>(limit, 1, 256));
    }
    // Likewise those whose text isn't to be relied upon. They keep it until they are read anew.
    QList<StoredClipboardItem> itemsReadByEarlierVersions(qint64 limit) const
    {
        return m_repository.itemsReadByEarlierVersions(std::clamp<qint64>(limit, 1, 256));
    }

    // Both derive the search terms of every item anew.
    qint64 rebuildSearchIndex() { return m_repository.rebuildSearchIndex(); }
    void validateSearchIndex() { m_repository.validateSearchIndex(); }
    // Brings some more of what earlier versions have indexed to the present way. False once there is nothing left.
    bool writeNextTermsAsTyped() { return m_repository.writeNextTermsAsTyped(); }

    // A file goes with the last item that shows it. One that can't be removed is listed as orphaned, not thrown.
    ClipboardHistoryMutationResult deleteItem(const QString& id);
    ClipboardHistoryMutationResult clearHistory(const ClipboardDeleteCriteria& criteria);
    ClipboardHistoryMutationResult applyRetention(const ClipboardRetentionPolicy& policy, Date now);
    OrphanCleanupResult cleanupOrphanFiles(); // which only self-checks call

    ClipboardStorageHealth health() const { return m_repository.health(); }
    QList<AttachmentHealthRecord> verifyAttachments() const; // reads every file

    // A copy of the whole history in a new folder. One without a manifest was never finished.
    ClipboardStorageBackup createBackup(Date now);

private:
    struct PlainCopy {
        QString itemID, fingerprint;
    };

    Descriptor turn() const;
    std::optional<QString> storedItemID(const ClipboardContentFingerprint& fingerprint);
    ClipboardHistoryMutationResult removeFiles(const RepositoryHistoryDeleteResult& deleted);

    ClipboardStoragePaths m_paths;
    AttachmentStore m_attachmentStore;
    SQLiteClipboardRepository m_repository;
    std::atomic<bool> m_isMissingLastCopy = false;
    mutable std::mutex m_plainCopyLock;
    mutable std::optional<PlainCopy> m_plainCopy; // on its way to the clipboard
};

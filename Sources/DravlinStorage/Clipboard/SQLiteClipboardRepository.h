#pragma once

#include "Clipboard/ClipboardStorageHealth.h"
#include "ClipboardSearch/ClipboardSearch.h"
#include "ClipboardTables/ClipboardDeletion.h"
#include "ClipboardTables/ClipboardInsertion.h"
#include "ClipboardTables/ClipboardSchema.h"

#include <QSet>

#include <memory>
#include <shared_mutex>

class DatabasePool;

// The database of the clipboard history. Every call is one transaction, may come from any thread and throws
// DatabaseError when SQLite refuses. Reading never waits for writing, nor writing for reading, in this process or in
// another one that has the same file open. A file that was deleted meanwhile is created anew, and one that was put in
// its place is taken.
class SQLiteClipboardRepository {
public:
    static constexpr qint64 schemaVersion = ClipboardSchema::version;

    // Creates the file or brings it up to date. One of a newer version is left alone: unsupportedSchemaVersion.
    explicit SQLiteClipboardRepository(const QString& databasePath);
    ~SQLiteClipboardRepository();

    std::optional<QString> duplicateItemID(const QString& fingerprintVersion, const QString& contentHash) const;
    // All or nothing. The result repeats the identifiers of duplicates that the caller already counted.
    ClipboardPersistResult insert(const QList<PendingStoredItem>& items, const QList<DuplicateTouch>& duplicateTouches,
        const QStringList& deduplicatedItemIDs);

    QList<StoredClipboardItem> search(const ClipboardSearchQuery& query) const;
    QList<StoredClipboardItem> list(
        const ClipboardSearchQuery& query, const ClipboardSearch::LongTextReader& readLongText) const;
    // Both derive the search terms of every item anew.
    qint64 rebuildSearchIndex();
    void validateSearchIndex();
    bool writeNextTermsAsTyped();

    // These answer whether there is such an item.
    bool markUsed(const QString& id, Date usedAt);
    bool setPinned(const QString& id, bool pinned);
    bool setFavorite(const QString& id, bool favorite);

    // Images that nobody has looked for text in, newest first.
    QList<StoredClipboardItem> itemsNeedingOCREnrichment(qint64 limit) const;
    QList<StoredClipboardItem> itemsReadByEarlierVersions(qint64 limit) const;
    // Answers false, and changes nothing, unless the item is an image.
    bool updateOCREnrichment(
        const QString& id, ClipboardEnrichmentState state, const std::optional<QString>& searchableOCRText);

    Date lastCapturedAt() const; // of all items; 1970 for an empty history
    std::optional<StoredClipboardItem> item(const QString& id) const;
    std::optional<StoredAttachmentRecord> attachment(const QString& id) const;
    QList<std::pair<StoredAttachmentRole, StoredAttachmentRecord>> attachments(const QString& itemID) const;
    QList<StoredAttachmentRecord> attachmentRecords() const; // oldest first
    QSet<QString> referencedAttachmentPaths() const;

    // These forget attachments that no item shows any more; removing the files is up to the caller.
    RepositoryHistoryDeleteResult deleteItem(const QString& id);
    RepositoryHistoryDeleteResult clearHistory(const ClipboardDeleteCriteria& criteria);
    RepositoryHistoryDeleteResult applyRetention(const ClipboardRetentionPolicy& policy, Date now);

    ClipboardStorageHealth health() const;
    // Copies the database as it is at one moment. An existing file is replaced.
    void createDatabaseBackup(const QString& destinationPath) const;

private:
    struct Use;

    QList<StoredClipboardItem> read(const ClipboardSearchQuery& query, auto readPage) const;
    Use database() const;
    void openAnew() const;
    QList<StoredClipboardItem> imagesToRead(const std::string& condition, qint64 limit) const;

    const QString m_path;
    mutable std::shared_mutex m_use;
    mutable std::unique_ptr<DatabasePool> m_database; // none once another file could not be opened in its place
};

#include "Clipboard/SQLiteClipboardRepository.h"

#include "Base/Files.h"
#include "ClipboardRecords/ClipboardRows.h"
#include "ClipboardRecords/ClipboardStorageError.h"
#include "ClipboardSearch/ClipboardSearchTerms.h"
#include "ClipboardSearch/ClipboardTermIndex.h"
#include "Database/ComputerLock.h"
#include "Database/DatabaseError.h"
#include "Database/DatabaseJournals.h"
#include "Database/DatabasePool.h"

#include <QDateTime>
#include <QDir>

#include <thread>

using namespace Qt::StringLiterals;

namespace {

std::unique_ptr<DatabasePool> open(const QString& path)
{
    const QString folder = QFileInfo(path).path();
    Files::createFolder(folder);
    Descriptor lock = lockForThisComputer(folder);
    DatabaseJournals::removeThoseOfFormerFile(path);
    auto writer = std::make_unique<DatabaseConnection>(path);
    ClipboardSchema::bringUpToDate(*writer);
    return std::make_unique<DatabasePool>(std::move(lock), std::move(writer));
}

QStringList filesIn(const QString& folder)
{
    QStringList files;
    for (const QFileInfo& file : QDir(folder).entryInfoList(QDir::Files | QDir::Hidden))
        files.append(u"%1 %2 %3"_s.arg(file.fileName()).arg(file.size()).arg(file.lastModified().toMSecsSinceEpoch()));
    return files;
}

// Whoever puts a history back may still be writing it, or bring its own journal next.
void awaitWholeHistory(const QString& folder)
{
    constexpr int mostLooks = 3;
    QStringList before = filesIn(folder);
    for (int look = 0; look < mostLooks; ++look) {
        std::this_thread::sleep_for(std::chrono::seconds(2));
        if (const QStringList now = std::exchange(before, filesIn(folder)); now == before)
            return;
    }
    throw Error(DatabaseError::busy, {u"Somebody is putting a history back"_s});
}

bool changesRow(DatabasePool& database, const std::string& sql, const DatabaseValues& values)
{
    return database.write([&](DatabaseConnection& connection) { return connection.execute(sql, values) > 0; });
}

}

SQLiteClipboardRepository::SQLiteClipboardRepository(const QString& databasePath)
    : m_path(databasePath), m_database(open(databasePath))
{
}

SQLiteClipboardRepository::~SQLiteClipboardRepository() = default;

// Whoever holds one keeps the database open.
struct SQLiteClipboardRepository::Use {
    std::shared_lock<std::shared_mutex> lock;
    DatabasePool* pool;

    DatabasePool& operator*() const { return *pool; }
    DatabasePool* operator->() const { return pool; }
};

// Whoever wipes the history may simply delete its files, and whoever brings it from another computer or a backup puts
// others in their place. What is copied later must not go with the former ones.
SQLiteClipboardRepository::Use SQLiteClipboardRepository::database() const
{
    while (true) {
        std::shared_lock lock(m_use);
        if (m_database && m_database->isInPlace())
            return {std::move(lock), m_database.get()};
        lock.unlock();
        openAnew();
    }
}

void SQLiteClipboardRepository::openAnew() const
{
    const std::lock_guard lock(m_use);
    if (m_database && m_database->isInPlace()) // another thread was quicker
        return;
    if (const QFileInfo another(m_path); another.exists())
        awaitWholeHistory(another.path());
    m_database.reset(); // first, or SQLite would take the index of its journal for that of the next one
    m_database = open(m_path);
}

std::optional<QString> SQLiteClipboardRepository::duplicateItemID(
    const QString& fingerprintVersion, const QString& contentHash) const
{
    return database()->read([&](DatabaseConnection& connection) {
        return connection.first<QString>(
            "SELECT id FROM clipboard_items WHERE fingerprint_version = ? AND content_hash = ? LIMIT 1",
            {fingerprintVersion, contentHash});
    });
}

ClipboardPersistResult SQLiteClipboardRepository::insert(const QList<PendingStoredItem>& items,
    const QList<DuplicateTouch>& duplicateTouches, const QStringList& deduplicatedItemIDs)
{
    ClipboardPersistResult result;
    if (!items.isEmpty() || !duplicateTouches.isEmpty())
        result = database()->write([&](DatabaseConnection& connection) {
            ClipboardInsertion::touch(connection, duplicateTouches);
            return ClipboardInsertion::insert(connection, items);
        });
    result.deduplicatedItemIDs = deduplicatedItemIDs;
    return result;
}

QList<StoredClipboardItem> SQLiteClipboardRepository::search(const ClipboardSearchQuery& query) const
{
    return read(query, ClipboardSearch::page);
}

QList<StoredClipboardItem> SQLiteClipboardRepository::list(
    const ClipboardSearchQuery& query, const ClipboardSearch::LongTextReader& readLongText) const
{
    return read(query, [&](DatabaseConnection& connection, const ClipboardSearchQuery& page, const QStringList& terms) {
        return ClipboardSearch::pageOfBeginnings(connection, page, terms, readLongText);
    });
}

QList<StoredClipboardItem> SQLiteClipboardRepository::read(const ClipboardSearchQuery& query, auto readPage) const
{
    const ClipboardSearchQuery page = query.normalized();
    const QStringList terms = normalizedSearchTerms({page.text});
    if (page.text && terms.isEmpty())
        return {}; // there is nothing in it to look for, but it was no wish for everything either
    return database()->read([&](DatabaseConnection& connection) { return readPage(connection, page, terms); });
}

qint64 SQLiteClipboardRepository::rebuildSearchIndex() { return database()->write(ClipboardTermIndex::rebuild); }

void SQLiteClipboardRepository::validateSearchIndex() { rebuildSearchIndex(); }

bool SQLiteClipboardRepository::writeNextTermsAsTyped()
{
    return database()->write(ClipboardTermIndex::writeNextTermsAsTyped);
}

bool SQLiteClipboardRepository::markUsed(const QString& id, Date usedAt)
{
    return changesRow(*database(),
        "UPDATE clipboard_items SET last_used_at = ?, use_count = use_count + 1 WHERE id = ?", {usedAt, id});
}

bool SQLiteClipboardRepository::setPinned(const QString& id, bool pinned)
{
    return changesRow(*database(), "UPDATE clipboard_items SET pinned = ? WHERE id = ?", {pinned, id});
}

bool SQLiteClipboardRepository::setFavorite(const QString& id, bool favorite)
{
    return changesRow(*database(), "UPDATE clipboard_items SET favorite = ? WHERE id = ?", {favorite, id});
}

QList<StoredClipboardItem> SQLiteClipboardRepository::itemsNeedingOCREnrichment(qint64 limit) const
{
    return imagesToRead("(searchable_ocr_text IS NULL) = 1", limit);
}

QList<StoredClipboardItem> SQLiteClipboardRepository::itemsReadByEarlierVersions(qint64 limit) const
{
    return imagesToRead("(searchable_ocr_text IS NULL) = 0", limit);
}

QList<StoredClipboardItem> SQLiteClipboardRepository::imagesToRead(const std::string& condition, qint64 limit) const
{
    if (limit < 1)
        return {};
    return database()->read([&](DatabaseConnection& connection) {
        return ClipboardRows::all(
            connection.query("SELECT " + ClipboardRows::itemColumns
                    + " FROM clipboard_items INDEXED BY clipboard_items_images_to_read" // in the words of that index
                      " WHERE content_kind = 'image' AND enrichment_state IN ('none', 'ocr_pending', 'ocr_processing')"
                      " AND "
                    + condition + " ORDER BY last_captured_at DESC, id LIMIT ?",
                {limit}),
            ClipboardRows::takeItem);
    });
}

bool SQLiteClipboardRepository::updateOCREnrichment(
    const QString& id, ClipboardEnrichmentState state, const std::optional<QString>& searchableOCRText)
{
    return database()->write([&](DatabaseConnection& connection) {
        const bool isImage = connection.execute("UPDATE clipboard_items SET enrichment_state = ?,"
                                                " searchable_ocr_text = ? WHERE id = ? AND content_kind = ?",
                                 {state, searchableOCRText, id, StoredClipboardContentKind::image})
            > 0;
        if (isImage) {
            ClipboardTermIndex::replace(connection, id);
            ClipboardTermIndex::addToItemCount(connection, 0);
        }
        return isImage;
    });
}

Date SQLiteClipboardRepository::lastCapturedAt() const
{
    return database()->read([](DatabaseConnection& connection) {
        return connection.first<Date>("SELECT MAX(last_captured_at) FROM clipboard_items").value_or(Date());
    });
}

std::optional<StoredClipboardItem> SQLiteClipboardRepository::item(const QString& id) const
{
    return database()->read([&](DatabaseConnection& connection) {
        return ClipboardRows::first(
            connection.query("SELECT " + ClipboardRows::itemColumns + " FROM clipboard_items WHERE id = ?", {id}),
            ClipboardRows::takeItem);
    });
}

std::optional<StoredAttachmentRecord> SQLiteClipboardRepository::attachment(const QString& id) const
{
    return database()->read([&](DatabaseConnection& connection) {
        return ClipboardRows::first(
            connection.query("SELECT " + ClipboardRows::attachmentColumns + " FROM attachments WHERE id = ?", {id}),
            ClipboardRows::takeAttachment);
    });
}

QList<std::pair<StoredAttachmentRole, StoredAttachmentRecord>> SQLiteClipboardRepository::attachments(
    const QString& itemID) const
{
    return database()->read([&](DatabaseConnection& connection) {
        DatabaseRows rows = connection.query("SELECT role, " + ClipboardRows::attachmentColumns
                + " FROM clipboard_item_attachments JOIN attachments ON id = attachment_id"
                  " WHERE item_id = ? ORDER BY ordinal, id",
            {itemID});
        QList<std::pair<StoredAttachmentRole, StoredAttachmentRecord>> attachments;
        while (rows.next()) {
            if (const auto role = fromRawValue<StoredAttachmentRole>(rows.take<QString>()))
                attachments.append({*role, ClipboardRows::takeAttachment(rows)});
        }
        return attachments;
    });
}

QList<StoredAttachmentRecord> SQLiteClipboardRepository::attachmentRecords() const
{
    return database()->read([&](DatabaseConnection& connection) {
        return ClipboardRows::all(connection.query("SELECT " + ClipboardRows::attachmentColumns
                                      + " FROM attachments ORDER BY created_at, id"),
            ClipboardRows::takeAttachment);
    });
}

QSet<QString> SQLiteClipboardRepository::referencedAttachmentPaths() const
{
    return database()->read([&](DatabaseConnection& connection) {
        DatabaseRows rows = connection.query("SELECT relative_path FROM attachments");
        QSet<QString> paths;
        while (rows.next())
            paths.insert(rows.take<QString>());
        return paths;
    });
}

RepositoryHistoryDeleteResult SQLiteClipboardRepository::deleteItem(const QString& id)
{
    return database()->erase(
        [&](DatabaseConnection& connection) { return ClipboardDeletion::deleteItem(connection, id); });
}

RepositoryHistoryDeleteResult SQLiteClipboardRepository::clearHistory(const ClipboardDeleteCriteria& criteria)
{
    return database()->erase(
        [&](DatabaseConnection& connection) { return ClipboardDeletion::clear(connection, criteria); });
}

RepositoryHistoryDeleteResult SQLiteClipboardRepository::applyRetention(
    const ClipboardRetentionPolicy& policy, Date now)
{
    policy.validate();
    return database()->erase(
        [&](DatabaseConnection& connection) { return ClipboardDeletion::applyRetention(connection, policy, now); });
}

ClipboardStorageHealth SQLiteClipboardRepository::health() const
{
    return database()->read([](DatabaseConnection& connection) {
        const auto number = [&](const char* sql, qint64 otherwise) {
            return connection.first<qint64>(sql).value_or(otherwise);
        };
        const auto text = [&](const char* sql) { return connection.first<QString>(sql).value_or(u"unknown"_s); };
        return ClipboardStorageHealth{.schemaVersion = number("PRAGMA user_version", 0),
            .sqliteVersion = text("SELECT sqlite_version()"),
            .journalMode = text("PRAGMA journal_mode"),
            .foreignKeysEnabled = number("PRAGMA foreign_keys", 0) == 1,
            .integrityCheck = text("PRAGMA integrity_check(1)"),
            .searchSyncTriggerCount = number("SELECT COUNT(*) FROM sqlite_master WHERE type = 'trigger'"
                                             " AND name LIKE 'clipboard_items_search_%'",
                -1),
            .searchPendingMutationCount =
                number("SELECT pending_mutations FROM clipboard_search_state WHERE singleton = 1", -1),
            .searchLastRebuildItemCount =
                number("SELECT last_rebuild_item_count FROM clipboard_search_state WHERE singleton = 1", -1),
            .itemCount = number("SELECT COUNT(*) FROM clipboard_items", 0),
            .attachmentCount = number("SELECT COUNT(*) FROM attachments", 0)};
    });
}

void SQLiteClipboardRepository::createDatabaseBackup(const QString& destinationPath) const
{
    Files::createFolder(QFileInfo(destinationPath).path());
    // An old journal would be played back into the new file.
    for (const QString& suffix : {u""_s, u"-wal"_s, u"-shm"_s, u"-journal"_s})
        Files::remove(destinationPath + suffix);
    DatabaseConnection copy(destinationPath);
    database()->copyInto(copy);
    if (copy.first<QString>("PRAGMA integrity_check(1)").value_or(QString()).toLower() != "ok"_L1)
        throw Error(ClipboardStorageError::backupIntegrityFailed);
}

#include "ClipboardTables/ClipboardSchema.h"

#include "ClipboardRecords/ClipboardStorageError.h"
#include "ClipboardSearch/ClipboardTermIndex.h"
#include "Database/DatabaseConnection.h"
#include "Database/DatabaseError.h"

#include <thread>

namespace {

// What each version added to the one before. Databases of every version are still around, so none of these may change.
constexpr const char* migrations[] = {
    R"(
CREATE TABLE attachments (
    id TEXT PRIMARY KEY NOT NULL,
    relative_path TEXT NOT NULL UNIQUE,
    checksum TEXT NOT NULL,
    byte_size INTEGER NOT NULL CHECK (byte_size >= 0),
    media_type TEXT NOT NULL,
    width INTEGER,
    height INTEGER,
    created_at REAL NOT NULL
);
CREATE UNIQUE INDEX attachments_checksum_path ON attachments(checksum, relative_path);
CREATE TABLE clipboard_items (
    id TEXT PRIMARY KEY NOT NULL,
    content_kind TEXT NOT NULL,
    normalized_text TEXT,
    source_bundle_id TEXT,
    source_display_name TEXT,
    content_hash TEXT NOT NULL,
    created_at REAL NOT NULL,
    last_used_at REAL,
    use_count INTEGER NOT NULL DEFAULT 0 CHECK (use_count >= 0),
    pinned INTEGER NOT NULL DEFAULT 0 CHECK (pinned IN (0, 1)),
    byte_size INTEGER NOT NULL CHECK (byte_size >= 0),
    ut_type TEXT,
    primary_attachment_id TEXT REFERENCES attachments(id) ON DELETE SET NULL DEFERRABLE INITIALLY DEFERRED,
    enrichment_state TEXT NOT NULL DEFAULT 'none',
    searchable_ocr_text TEXT,
    metadata_json TEXT NOT NULL
);
CREATE INDEX clipboard_items_created_at ON clipboard_items(created_at DESC);
CREATE INDEX clipboard_items_pinned ON clipboard_items(pinned);
CREATE INDEX clipboard_items_source_bundle_id ON clipboard_items(source_bundle_id);
CREATE INDEX clipboard_items_content_hash ON clipboard_items(content_hash);
CREATE TABLE clipboard_item_attachments (
    item_id TEXT NOT NULL REFERENCES clipboard_items(id) ON DELETE CASCADE,
    attachment_id TEXT NOT NULL REFERENCES attachments(id) ON DELETE CASCADE,
    role TEXT NOT NULL,
    ordinal INTEGER NOT NULL CHECK (ordinal >= 0),
    PRIMARY KEY (item_id, attachment_id, role)
);
CREATE INDEX clipboard_item_attachments_attachment_id ON clipboard_item_attachments(attachment_id);
)",
    R"(
ALTER TABLE clipboard_items ADD COLUMN fingerprint_version TEXT NOT NULL DEFAULT 'raw-sha256-v1';
ALTER TABLE clipboard_items ADD COLUMN last_captured_at REAL NOT NULL DEFAULT 0;
UPDATE clipboard_items SET last_captured_at = created_at WHERE last_captured_at = 0;
ALTER TABLE clipboard_items ADD COLUMN capture_count INTEGER NOT NULL DEFAULT 1 CHECK (capture_count >= 1);
CREATE INDEX clipboard_items_fingerprint ON clipboard_items(fingerprint_version, content_hash);
CREATE UNIQUE INDEX clipboard_items_normalized_fingerprint_unique
ON clipboard_items(fingerprint_version, content_hash)
WHERE fingerprint_version = 'normalized-sha256-v2';
CREATE INDEX clipboard_items_last_captured_at ON clipboard_items(last_captured_at DESC);
)",
    R"(
ALTER TABLE clipboard_items ADD COLUMN favorite INTEGER NOT NULL DEFAULT 0 CHECK (favorite IN (0, 1));
CREATE INDEX clipboard_items_favorite ON clipboard_items(favorite);
CREATE INDEX clipboard_items_kind_last_captured ON clipboard_items(content_kind, last_captured_at DESC);
CREATE INDEX clipboard_items_pinned_last_captured ON clipboard_items(pinned, last_captured_at DESC);
)",
    R"(
DROP TRIGGER IF EXISTS clipboard_items_search_ai;
DROP TRIGGER IF EXISTS clipboard_items_search_au;
DROP TRIGGER IF EXISTS clipboard_items_search_ad;
)",
    R"(
DROP TRIGGER IF EXISTS clipboard_items_search_ai;
DROP TRIGGER IF EXISTS clipboard_items_search_au;
DROP TRIGGER IF EXISTS clipboard_items_search_ad;
DROP TABLE IF EXISTS clipboard_search;
)",
    R"(
CREATE TABLE clipboard_search_state (
    singleton INTEGER PRIMARY KEY NOT NULL CHECK (singleton = 1),
    pending_mutations INTEGER NOT NULL DEFAULT 0 CHECK (pending_mutations >= 0),
    last_rebuild_item_count INTEGER NOT NULL DEFAULT 0 CHECK (last_rebuild_item_count >= 0)
);
INSERT INTO clipboard_search_state (singleton, pending_mutations, last_rebuild_item_count)
VALUES (1, 0, (SELECT COUNT(*) FROM clipboard_items));
)",
    R"(
UPDATE clipboard_search_state
SET pending_mutations = 0, last_rebuild_item_count = (SELECT COUNT(*) FROM clipboard_items)
WHERE singleton = 1;
)",
    R"(
CREATE TABLE clipboard_search_pending (
    rowid INTEGER PRIMARY KEY NOT NULL,
    item_id TEXT NOT NULL UNIQUE REFERENCES clipboard_items(id) ON DELETE CASCADE
);
UPDATE clipboard_search_state
SET pending_mutations = 0, last_rebuild_item_count = (SELECT COUNT(*) FROM clipboard_items)
WHERE singleton = 1;
)",
    R"(
DROP TRIGGER IF EXISTS clipboard_items_search_ai;
DROP TRIGGER IF EXISTS clipboard_items_search_au;
DROP TRIGGER IF EXISTS clipboard_items_search_ad;
DROP TABLE IF EXISTS clipboard_search;
DROP TABLE IF EXISTS clipboard_search_pending;
CREATE TABLE clipboard_search_terms (
    term TEXT NOT NULL,
    item_id TEXT NOT NULL REFERENCES clipboard_items(id) ON DELETE CASCADE,
    PRIMARY KEY (term, item_id)
) WITHOUT ROWID;
CREATE INDEX clipboard_search_terms_item_id_term ON clipboard_search_terms(item_id, term);
)",
    "" // the terms themselves, which SQL cannot derive
};
static_assert(std::size(migrations) == ClipboardSchema::version);

// What every version can do without, but listing and searching long histories can't: each order of the list, with all
// that a query may filter by, the way from an attachment back to its items, and the images that are still to be read.
constexpr const char* indexes = R"(
CREATE INDEX IF NOT EXISTS clipboard_items_pinned_favorite_recency
ON clipboard_items(pinned DESC, favorite DESC, last_captured_at DESC, id, content_kind, source_bundle_id);
CREATE INDEX IF NOT EXISTS clipboard_items_pinned_recency
ON clipboard_items(pinned DESC, last_captured_at DESC, id, favorite, content_kind, source_bundle_id);
CREATE INDEX IF NOT EXISTS clipboard_items_id_recency
ON clipboard_items(id, pinned, favorite, last_captured_at, content_kind, source_bundle_id);
CREATE INDEX IF NOT EXISTS clipboard_items_primary_attachment_id
ON clipboard_items(primary_attachment_id) WHERE primary_attachment_id IS NOT NULL;
CREATE INDEX IF NOT EXISTS clipboard_items_images_to_read
ON clipboard_items(searchable_ocr_text IS NULL, last_captured_at DESC, id)
WHERE content_kind = 'image' AND enrichment_state IN ('none', 'ocr_pending', 'ocr_processing');
)";

// Earlier versions found text in photos of leaves, and missed half of it in a light window on a dark desktop. The index
// that they used tells of them: it goes once what they have read is marked for another reading.
constexpr const char* formerReadings = R"(
UPDATE clipboard_items SET enrichment_state = 'none' WHERE content_kind = 'image' AND enrichment_state = 'ocr_complete';
DROP INDEX clipboard_items_unread_images;
)";

int storedVersion(DatabaseConnection& connection)
{
    return int(connection.first<qint64>("PRAGMA user_version").value_or(0));
}

void migrate(DatabaseConnection& connection, int to)
{
    DatabaseTransaction transaction(connection, DatabaseTransaction::Kind::write);
    if (storedVersion(connection) >= to) // another process was quicker
        return;
    connection.executeScript(migrations[to - 1]);
    if (to == ClipboardSchema::version)
        ClipboardTermIndex::rebuild(connection);
    connection.executeScript(("PRAGMA user_version = " + std::to_string(to)).c_str());
    transaction.commit();
}

void markFormerReadings(DatabaseConnection& connection)
{
    const auto areThere = [&] {
        return connection.first<qint64>("SELECT 1 FROM sqlite_master WHERE name = 'clipboard_items_unread_images'");
    };
    if (!areThere())
        return;
    DatabaseTransaction transaction(connection, DatabaseTransaction::Kind::write);
    if (!areThere()) // another process was quicker
        return;
    connection.executeScript(formerReadings);
    transaction.commit();
}

// SQLite waits for others everywhere but here: if somebody else opens the new file at the same moment, it gives up.
void useWriteAheadJournal(DatabaseConnection& connection)
{
    constexpr int maximumAttempts = 1'000;
    for (int attempt = 1;; ++attempt) {
        try {
            return connection.executeScript("PRAGMA journal_mode = WAL");
        } catch (const Error<DatabaseError>& error) {
            if (error.kind != DatabaseError::busy || attempt == maximumAttempts)
                throw;
        }
        std::this_thread::sleep_for(std::chrono::milliseconds(10));
    }
}

void requireKnown(int version)
{
    if (version < 0 || version > ClipboardSchema::version)
        throw Error(ClipboardStorageError::unsupportedSchemaVersion, {version});
}

}

void ClipboardSchema::bringUpToDate(DatabaseConnection& connection)
{
    const int found = storedVersion(connection);
    requireKnown(found);
    useWriteAheadJournal(connection);
    for (int next = found + 1; next <= version; ++next)
        migrate(connection, next);
    requireKnown(storedVersion(connection));
    connection.executeScript(indexes);
    markFormerReadings(connection);
}

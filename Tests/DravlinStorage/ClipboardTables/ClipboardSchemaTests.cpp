#include "Clipboard/SQLiteClipboardRepository.h"
#include "ClipboardRecords/ClipboardStorageError.h"
#include "Database/DatabaseConnection.h"
#include "DravlinStorage/Clipboard/ClipboardStorageTesting.h"

#include <thread>

using namespace Qt::StringLiterals;

class ClipboardSchemaTests : public testing::Test {
protected:
    QString path() const { return m_folder.filePath(u"history.sqlite"_s); }

private:
    const QTemporaryDir m_folder;
};

TEST_F(ClipboardSchemaTests, bringsTheFirstVersionUpToDate)
{
    // With the search of later versions that had neither their columns nor our terms.
    DatabaseConnection(path()).executeScript(R"(
CREATE TABLE attachments (id TEXT PRIMARY KEY NOT NULL, relative_path TEXT NOT NULL UNIQUE, checksum TEXT NOT NULL,
    byte_size INTEGER NOT NULL CHECK (byte_size >= 0), media_type TEXT NOT NULL, width INTEGER, height INTEGER,
    created_at REAL NOT NULL);
CREATE TABLE clipboard_items (id TEXT PRIMARY KEY NOT NULL, content_kind TEXT NOT NULL, normalized_text TEXT,
    source_bundle_id TEXT, source_display_name TEXT, content_hash TEXT NOT NULL, created_at REAL NOT NULL,
    last_used_at REAL, use_count INTEGER NOT NULL DEFAULT 0, pinned INTEGER NOT NULL DEFAULT 0,
    byte_size INTEGER NOT NULL, ut_type TEXT, primary_attachment_id TEXT REFERENCES attachments(id) ON DELETE SET NULL
    DEFERRABLE INITIALLY DEFERRED, enrichment_state TEXT NOT NULL DEFAULT 'none', searchable_ocr_text TEXT,
    metadata_json TEXT NOT NULL);
CREATE TABLE clipboard_item_attachments (item_id TEXT NOT NULL REFERENCES clipboard_items(id) ON DELETE CASCADE,
    attachment_id TEXT NOT NULL REFERENCES attachments(id) ON DELETE CASCADE, role TEXT NOT NULL,
    ordinal INTEGER NOT NULL, PRIMARY KEY (item_id, attachment_id, role));
INSERT INTO clipboard_items (id, content_kind, normalized_text, content_hash, created_at, byte_size, metadata_json)
VALUES ('old', 'text', 'Some text', 'same', 1000.5, 9, '{}'), ('older', 'text', 'Other text', 'same', 500, 10, '{}');
CREATE TABLE clipboard_search (text);
CREATE TRIGGER clipboard_items_search_ai AFTER INSERT ON clipboard_items BEGIN DELETE FROM clipboard_search; END;
CREATE TRIGGER clipboard_items_search_ad AFTER DELETE ON clipboard_items BEGIN DELETE FROM clipboard_search; END;
PRAGMA user_version = 1;
)");

    for (int opening = 0; opening < 2; ++opening) {
        SQLiteClipboardRepository repository(path());
        const StoredClipboardItem item = repository.item(u"old"_s).value();
        EXPECT_EQ(item.fingerprintVersion, u"raw-sha256-v1"_s);
        EXPECT_EQ(item.captureCount, 1);
        EXPECT_EQ(item.lastCapturedAt, dateFromSeconds(1000.5));
        EXPECT_EQ(repository.search({.text = u"text"_s}).size(), 2);
        const ClipboardStorageHealth health = repository.health();
        EXPECT_TRUE(health.isHealthy());
        EXPECT_EQ(health.searchLastRebuildItemCount, 2);
    }
}

TEST_F(ClipboardSchemaTests, leavesAnUnknownVersionAsItIs)
{
    for (const int version : {11, -1}) {
        DatabaseConnection(path()).executeScript(("PRAGMA user_version = " + std::to_string(version)).c_str());
        const QByteArray before = Files::read(path(), 100'000);
        try {
            SQLiteClipboardRepository{path()};
            ADD_FAILURE() << "opened version " << version;
        } catch (const Error<ClipboardStorageError>& error) {
            EXPECT_EQ(error, Error(ClipboardStorageError::unsupportedSchemaVersion, {version}));
        }
        EXPECT_EQ(Files::read(path(), 100'000), before);
    }
}

TEST_F(ClipboardSchemaTests, marksOnceWhatEarlierVersionsHaveReadInImages)
{
    const auto open = [&] { return std::make_unique<SQLiteClipboardRepository>(path()); };
    const auto run = [&](const char* script) { DatabaseConnection(path()).executeScript(script); };
    const auto idsOf = [](const QList<StoredClipboardItem>& items) {
        QStringList ids;
        for (const StoredClipboardItem& item : items)
            ids.append(item.id);
        return ids.join(u' ');
    };
    open();
    run(R"(
DROP INDEX clipboard_items_images_to_read;
INSERT INTO clipboard_items (id, content_kind, content_hash, created_at, last_captured_at, byte_size, enrichment_state,
    searchable_ocr_text, metadata_json)
VALUES ('photo', 'image', '1', 1, 1, 9, 'ocr_complete', 'Ne Ss rhe', '{}'),
    ('blank', 'image', '2', 2, 2, 9, 'ocr_no_text', NULL, '{}'),
    ('new', 'image', '3', 3, 3, 9, 'none', NULL, '{}'), ('newest', 'image', '4', 4, 4, 9, 'ocr_pending', NULL, '{}');
)");
    EXPECT_EQ(idsOf(open()->itemsNeedingOCREnrichment(9)), u"newest new"_s);
    EXPECT_TRUE(open()->itemsReadByEarlierVersions(9).isEmpty()) << "nothing tells of one";

    run("CREATE INDEX clipboard_items_unread_images ON clipboard_items(last_captured_at)");
    const auto repository = open();
    EXPECT_EQ(idsOf(repository->itemsReadByEarlierVersions(9)), u"photo"_s);
    EXPECT_EQ(repository->item(u"photo"_s)->searchableOCRText, u"Ne Ss rhe"_s);
    EXPECT_EQ(idsOf(repository->itemsNeedingOCREnrichment(9)), u"newest new"_s);

    repository->updateOCREnrichment(u"photo"_s, ClipboardEnrichmentState::ocrComplete, u"Nestor"_s);
    EXPECT_TRUE(open()->itemsReadByEarlierVersions(9).isEmpty());
}

TEST_F(ClipboardSchemaTests, findsWordsThatEarlierVersionsWroteInAnotherWay)
{
    SQLiteClipboardRepository{path()};
    DatabaseConnection(path()).executeScript(R"(
INSERT INTO clipboard_items (id, content_kind, normalized_text, content_hash, created_at, byte_size, metadata_json)
VALUES ('town', 'text', 'Iğdır', '1', 1, 7, '{}'), ('both', 'text', 'IĞDIR Iğdır', '2', 2, 14, '{}'),
    ('heart', 'text', 'Sacré-Cœur', '3', 3, 12, '{}'), ('year', 'text', '۱۴۰۵', '4', 4, 8, '{}'),
    ('order', 'text', '订单号是8823号', '5', 5, 19, '{}');
INSERT INTO clipboard_search_terms (term, item_id) VALUES ('igdır', 'town'), ('igdir', 'both'), ('igdır', 'both'),
    ('sacre', 'heart'), ('cœur', 'heart'), ('۱۴۰۵', 'year'), ('订单号是8823号', 'order');
)");
    const QString symbolWithMarks = u"#\u1060\uFE0F"_s; // which is still written so
    DatabaseConnection(path()).execute(
        "INSERT INTO clipboard_search_terms (term, item_id) VALUES (?, 'year')", {symbolWithMarks});
    SQLiteClipboardRepository repository(path());
    EXPECT_TRUE(repository.writeNextTermsAsTyped());
    EXPECT_EQ(repository.search({.text = u"ığdır"_s}).size(), 2);
    for (const QString& typed : {u"cœur"_s, u"1405"_s, u"8823"_s, u"单号"_s})
        EXPECT_EQ(repository.search({.text = typed}).size(), 1) << typed.toStdString();
    EXPECT_FALSE(repository.writeNextTermsAsTyped());
}

// The application and a command started beside it.
TEST_F(ClipboardSchemaTests, canBeCreatedByManyAtOnce)
{
    std::atomic<int> healthyCount = 0;
    {
        std::vector<std::jthread> others;
        for (int count = 0; count < 8; ++count)
            others.emplace_back([&] { healthyCount += SQLiteClipboardRepository(path()).health().isHealthy(); });
    }
    EXPECT_EQ(healthyCount, 8);
}

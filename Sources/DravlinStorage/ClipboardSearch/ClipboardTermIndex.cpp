#include "ClipboardSearch/ClipboardTermIndex.h"

#include "ClipboardRecords/ClipboardStorageMetadata.h"
#include "ClipboardRecords/StoredClipboardItem.h"
#include "ClipboardSearch/ClipboardSearchTerms.h"
#include "ClipboardSearch/MissingKeys.h"
#include "Database/DatabaseConnection.h"

using namespace Qt::StringLiterals;

namespace {

const std::string indexedColumns =
    "content_kind, normalized_text, searchable_ocr_text, source_display_name, source_bundle_id, metadata_json";

QStringList takeTerms(DatabaseRows& rows)
{
    const auto kind = fromRawValue<StoredClipboardContentKind>(rows.take<QString>());
    QList<std::optional<QString>> texts;
    for (int column = 0; column < 4; ++column)
        texts.append(rows.take<std::optional<QString>>());
    if (kind == StoredClipboardContentKind::fileURL && texts.first())
        texts.first() = percentDecoded(*texts.first());
    if (kind == StoredClipboardContentKind::color)
        texts.append(ClipboardStorageMetadataV2::spellingIn(rows.take<QString>()));
    return normalizedSearchTerms(texts);
}

void insert(DatabaseConnection& connection, const std::string& table, const QString& itemID, const QStringList& terms)
{
    const std::string sql = "INSERT INTO " + table + " (term, item_id) VALUES (?, ?)";
    for (const QString& term : terms)
        connection.execute(sql, {term, itemID});
}

}

void ClipboardTermIndex::replace(DatabaseConnection& connection, const QString& itemID)
{
    connection.execute("DELETE FROM clipboard_search_terms WHERE item_id = ?", {itemID});
    DatabaseRows texts = connection.query("SELECT " + indexedColumns + " FROM clipboard_items WHERE id = ?", {itemID});
    if (texts.next())
        insert(connection, "clipboard_search_terms", itemID, takeTerms(texts));
}

qint64 ClipboardTermIndex::rebuild(DatabaseConnection& connection)
{
    connection.execute("CREATE TEMP TABLE dravlin_rebuilt_terms (term TEXT, item_id TEXT)");
    qint64 itemCount = 0;
    DatabaseRows texts = connection.query("SELECT id, " + indexedColumns + " FROM clipboard_items");
    for (; texts.next(); ++itemCount) {
        const auto itemID = texts.take<QString>();
        insert(connection, "temp.dravlin_rebuilt_terms", itemID, takeTerms(texts));
    }

    // With a long history, making the table anew and filling it in order takes seconds; changing it row by row,
    // minutes.
    const auto definition = [&](const QString& name) {
        return connection.first<QString>("SELECT sql FROM sqlite_master WHERE name = ?", {name}).value().toStdString();
    };
    const std::string table = definition(u"clipboard_search_terms"_s);
    const std::string index = definition(u"clipboard_search_terms_item_id_term"_s);
    connection.executeScript("DROP TABLE clipboard_search_terms");
    connection.executeScript(table.c_str());
    connection.execute("INSERT INTO clipboard_search_terms (term, item_id)"
                       " SELECT term, item_id FROM temp.dravlin_rebuilt_terms ORDER BY term, item_id");
    connection.executeScript(index.c_str());
    connection.executeScript("DROP TABLE temp.dravlin_rebuilt_terms");

    connection.execute(
        "UPDATE clipboard_search_state SET pending_mutations = 0, last_rebuild_item_count = ? WHERE singleton = 1",
        {itemCount});
    return itemCount;
}

bool ClipboardTermIndex::writeNextTermsAsTyped(DatabaseConnection& connection)
{
    QString letters, asTyped = u"term"_s;
    for (const auto& [letter, typed] : missingKeys) {
        letters += QChar(letter);
        asTyped = u"replace(%1, '%2', '%3')"_s.arg(asTyped, QChar(letter), typed);
    }
    const std::string isFormer = "term GLOB '*[" + letters.toStdString() + "]*'";
    connection.execute("DROP INDEX IF EXISTS clipboard_search_terms_with_dotless_i"); // which a version had
    // An index of other letters needs another name.
    connection.execute("CREATE INDEX IF NOT EXISTS clipboard_search_terms_with_missing_keys"
                       " ON clipboard_search_terms(term) WHERE "
        + isFormer);
    return connection.execute("UPDATE OR REPLACE clipboard_search_terms SET term = " + asTyped.toStdString()
               + " WHERE (term, item_id) IN (SELECT term, item_id FROM clipboard_search_terms WHERE " + isFormer
               + " LIMIT 1000)")
        > 0;
}

void ClipboardTermIndex::addToItemCount(DatabaseConnection& connection, qint64 change)
{
    connection.execute("UPDATE clipboard_search_state SET pending_mutations = 0,"
                       " last_rebuild_item_count = MAX(0, last_rebuild_item_count + ?) WHERE singleton = 1",
        {change});
}

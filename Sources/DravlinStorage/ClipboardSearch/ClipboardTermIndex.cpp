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
    const std::string sql = "INSERT OR IGNORE INTO " + table + " (term, item_id) VALUES (?, ?)";
    for (const QString& term : terms)
        connection.execute(sql, {term, itemID});
}

// Few terms are. Without this first look, each letter of a long history is compared for an index, which takes seconds.
const std::string isNotASCII = "length(CAST(term AS BLOB)) > length(term)";

// True of the terms that earlier versions wrote in another way: with the letters of `missingKeys`, with digits that not
// all keyboards have, and with half a sentence before a name or number in other letters.
std::string isFormer()
{
    const auto without = QString::fromUtf16(lettersWithoutBlanks);
    QString letters = u"٠-٩۰-۹०-९০-৯๐-๙໐-໙၀-၉០-៩"_s;
    for (const MissingKey& key : missingKeys)
        letters += QChar(key.letter);
    return isNotASCII
        + u" AND (term GLOB '*[%1]*' OR term GLOB '*%2[^%3*')"_s.arg(letters, without, without.sliced(1)).toStdString();
}

}

const std::string ClipboardTermIndex::isHalfSentence =
    isNotASCII + " AND term GLOB '*" + QString::fromUtf16(lettersWithoutBlanks).toStdString() + "*'";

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
    const auto definition = [&](const QString& type) {
        return connection
            .first<QString>("SELECT group_concat(sql, ';') FROM sqlite_master"
                            " WHERE tbl_name = 'clipboard_search_terms' AND type = ?",
                {type})
            .value()
            .toStdString();
    };
    const std::string table = definition(u"table"_s);
    const std::string indexes = definition(u"index"_s);
    connection.executeScript("DROP TABLE clipboard_search_terms");
    connection.executeScript(table.c_str());
    connection.execute("INSERT INTO clipboard_search_terms (term, item_id)"
                       " SELECT term, item_id FROM temp.dravlin_rebuilt_terms ORDER BY term, item_id");
    connection.executeScript(indexes.c_str());
    connection.executeScript("DROP TABLE temp.dravlin_rebuilt_terms");

    connection.execute(
        "UPDATE clipboard_search_state SET pending_mutations = 0, last_rebuild_item_count = ? WHERE singleton = 1",
        {itemCount});
    return itemCount;
}

bool ClipboardTermIndex::writeNextTermsAsTyped(DatabaseConnection& connection)
{
    static const std::string former = isFormer();
    for (const char* const index : {"with_dotless_i", "with_missing_keys"}) // which earlier versions had
        connection.execute("DROP INDEX IF EXISTS clipboard_search_terms_" + std::string(index));
    // An index needs another name whenever it is to hold other terms.
    connection.execute("CREATE INDEX IF NOT EXISTS clipboard_search_terms_with_other_digits"
                       " ON clipboard_search_terms(term) WHERE "
        + former);
    connection.execute("CREATE INDEX IF NOT EXISTS clipboard_search_terms_half_sentences"
                       " ON clipboard_search_terms(item_id, term) WHERE "
        + isHalfSentence);

    std::vector<std::pair<QString, QString>> found;
    DatabaseRows rows =
        connection.query("SELECT term, item_id FROM clipboard_search_terms WHERE " + former + " LIMIT 1000");
    while (rows.next()) {
        const auto term = rows.take<QString>();
        found.emplace_back(term, rows.take<QString>());
    }
    bool haveChanged = false;
    for (const auto& [term, itemID] : found) {
        const QStringList terms = normalizedSearchTerms({term});
        if (terms.contains(term)) // a symbol with marks, which is still written so
            continue;
        connection.execute("DELETE FROM clipboard_search_terms WHERE term = ? AND item_id = ?", {term, itemID});
        insert(connection, "clipboard_search_terms", itemID, terms);
        haveChanged = true;
    }
    return haveChanged;
}

void ClipboardTermIndex::addToItemCount(DatabaseConnection& connection, qint64 change)
{
    connection.execute("UPDATE clipboard_search_state SET pending_mutations = 0,"
                       " last_rebuild_item_count = MAX(0, last_rebuild_item_count + ?) WHERE singleton = 1",
        {change});
}

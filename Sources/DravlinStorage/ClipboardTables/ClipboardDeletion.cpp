#include "ClipboardTables/ClipboardDeletion.h"

#include "ClipboardRecords/ClipboardRows.h"
#include "ClipboardSearch/ClipboardItemFilter.h"
#include "ClipboardSearch/ClipboardTermIndex.h"

namespace {

// Which items are to go is gathered in a table of the connection's own, whatever the reason.
void beginList(DatabaseConnection& connection)
{
    connection.execute(
        "CREATE TEMP TABLE IF NOT EXISTS dravlin_history_delete_ids (id TEXT PRIMARY KEY) WITHOUT ROWID");
    connection.execute("DELETE FROM temp.dravlin_history_delete_ids");
}

void addToList(DatabaseConnection& connection, const std::string& selection, const DatabaseValues& values)
{
    connection.execute("INSERT OR IGNORE INTO temp.dravlin_history_delete_ids (id) " + selection, values);
}

// Deletes what is listed, and the records of attachments that nothing else shows.
RepositoryHistoryDeleteResult deletePreparedHistory(DatabaseConnection& connection)
{
    const qint64 itemCount =
        connection.first<qint64>("SELECT COUNT(*) FROM temp.dravlin_history_delete_ids").value_or(0);
    if (itemCount == 0)
        return {};

    connection.execute(
        "CREATE TEMP TABLE IF NOT EXISTS dravlin_history_candidate_attachments (id TEXT PRIMARY KEY) WITHOUT ROWID");
    connection.execute("DELETE FROM temp.dravlin_history_candidate_attachments");
    connection.execute("INSERT OR IGNORE INTO temp.dravlin_history_candidate_attachments (id)"
                       " SELECT attachment_id FROM clipboard_item_attachments"
                       " WHERE item_id IN (SELECT id FROM temp.dravlin_history_delete_ids)");

    // Their terms and links go with them.
    connection.execute("DELETE FROM clipboard_items WHERE id IN (SELECT id FROM temp.dravlin_history_delete_ids)");
    ClipboardTermIndex::addToItemCount(connection, -itemCount);

    const std::string unused = " FROM attachments"
                               " WHERE id IN (SELECT id FROM temp.dravlin_history_candidate_attachments)"
                               " AND id NOT IN (SELECT attachment_id FROM clipboard_item_attachments)";
    const QList<StoredAttachmentRecord> attachments = ClipboardRows::all(
        connection.query("SELECT " + ClipboardRows::attachmentColumns + unused + " ORDER BY relative_path"),
        ClipboardRows::takeAttachment);
    connection.execute("DELETE" + unused);
    return {itemCount, attachments};
}

}

RepositoryHistoryDeleteResult ClipboardDeletion::deleteItem(DatabaseConnection& connection, const QString& id)
{
    beginList(connection);
    addToList(connection, "SELECT id FROM clipboard_items WHERE id = ?", {id});
    return deletePreparedHistory(connection);
}

RepositoryHistoryDeleteResult ClipboardDeletion::clear(
    DatabaseConnection& connection, const ClipboardDeleteCriteria& criteria)
{
    ClipboardItemFilter filter;
    filter.addKinds(criteria.contentKinds);
    filter.addIfGiven("last_captured_at >=", criteria.capturedFrom);
    filter.addIfGiven("last_captured_at <=", criteria.capturedThrough);
    filter.addIfGiven("pinned =", criteria.pinned);

    beginList(connection);
    addToList(connection, "SELECT id FROM clipboard_items WHERE TRUE" + filter.sql, filter.values);
    return deletePreparedHistory(connection);
}

RepositoryHistoryDeleteResult ClipboardDeletion::applyRetention(
    DatabaseConnection& connection, const ClipboardRetentionPolicy& policy, Date now)
{
    const auto addBeyond = [&](const std::string& selection, const std::string& rest, const DatabaseValue& limit) {
        ClipboardItemFilter filter;
        filter.addKinds(policy.contentKinds);
        filter.values.push_back(limit);
        addToList(connection,
            selection
                + " FROM clipboard_items WHERE pinned = 0"
                  " AND id NOT IN (SELECT id FROM temp.dravlin_history_delete_ids)"
                + filter.sql + rest,
            filter.values);
    };

    beginList(connection);
    if (policy.maxAge)
        addBeyond("SELECT id", " AND last_captured_at < ?", {secondsFromDate(now) - *policy.maxAge});
    if (policy.maxItemCount)
        addBeyond("SELECT id", " ORDER BY last_captured_at DESC, id DESC LIMIT -1 OFFSET ?", {*policy.maxItemCount});
    if (policy.maxTotalBytes)
        addBeyond("SELECT id FROM (SELECT id, SUM(byte_size) OVER (ORDER BY last_captured_at DESC, id DESC"
                  " ROWS BETWEEN UNBOUNDED PRECEDING AND CURRENT ROW) AS running_bytes",
            ") WHERE running_bytes > ?", {*policy.maxTotalBytes});
    return deletePreparedHistory(connection);
}

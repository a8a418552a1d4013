#include "ClipboardTables/ClipboardInsertion.h"

#include "Base/UUID.h"
#include "ClipboardSearch/ClipboardTermIndex.h"
#include "Database/DatabaseConnection.h"

#include <QSet>

namespace {

struct Link {
    StoredAttachmentRole role;
    QString attachmentID;
};

// Equal contents share a row, so there may be one already.
QString attachmentID(DatabaseConnection& connection, const AttachmentDescriptor& file, Date createdAt)
{
    const auto found = connection.first<QString>(
        "SELECT id FROM attachments WHERE checksum = ? AND relative_path = ?", {file.checksum, file.relativePath});
    if (found)
        return *found;
    const QString id = newLowerCaseUUID();
    connection.execute("INSERT INTO attachments (id, relative_path, checksum, byte_size, media_type, created_at)"
                       " VALUES (?, ?, ?, ?, ?, ?)",
        {id, file.relativePath, file.checksum, file.byteSize, file.mediaType, createdAt});
    return id;
}

std::optional<QString> primaryAttachmentID(const QList<Link>& links)
{
    if (links.isEmpty())
        return std::nullopt;
    const auto primary = std::find_if(
        links.begin(), links.end(), [](const Link& link) { return link.role == StoredAttachmentRole::primary; });
    return primary == links.end() ? links.first().attachmentID : primary->attachmentID;
}

void insertItem(DatabaseConnection& connection, const PendingStoredItem& item, const QList<Link>& links)
{
    const auto state = item.contentKind == StoredClipboardContentKind::image ? ClipboardEnrichmentState::ocrPending
                                                                             : ClipboardEnrichmentState::none;
    connection.execute(
        "INSERT INTO clipboard_items (id, content_kind, normalized_text, source_bundle_id, source_display_name,"
        " content_hash, fingerprint_version, created_at, last_captured_at, capture_count, byte_size, ut_type,"
        " primary_attachment_id, enrichment_state, metadata_json) VALUES (?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?)",
        {item.id, item.contentKind, item.normalizedText, item.sourceBundleID, item.sourceDisplayName, item.contentHash,
            item.fingerprintVersion, item.createdAt, item.lastCapturedAt, item.captureCount, item.byteSize, item.utType,
            primaryAttachmentID(links), state, item.metadataJSON});
    for (qsizetype ordinal = 0; ordinal < links.size(); ++ordinal)
        connection.execute(
            "INSERT INTO clipboard_item_attachments (item_id, attachment_id, role, ordinal) VALUES (?, ?, ?, ?)",
            {item.id, links[ordinal].attachmentID, links[ordinal].role, ordinal});
}

// "#1234" and "#11223344" are one colour, and the last one copied is the one that is wanted back.
void spellAnew(DatabaseConnection& connection, const QString& itemID, const QString& spelling)
{
    connection.execute("UPDATE clipboard_items SET metadata_json = json_set(metadata_json, '$.spelling', ?)"
                       " WHERE id = ? AND json_valid(metadata_json)",
        {spelling, itemID});
    ClipboardTermIndex::replace(connection, itemID);
    ClipboardTermIndex::addToItemCount(connection, 0);
}

}

void ClipboardInsertion::touch(DatabaseConnection& connection, const QList<DuplicateTouch>& touches)
{
    for (const DuplicateTouch& touch : touches) {
        connection.execute("UPDATE clipboard_items SET capture_count = capture_count + ?,"
                           " last_captured_at = MAX(last_captured_at, ?) WHERE id = ?",
            {touch.additionalCaptureCount, touch.lastCapturedAt, touch.itemID});
        if (touch.spelling)
            spellAnew(connection, touch.itemID, *touch.spelling);
    }
}

ClipboardPersistResult ClipboardInsertion::insert(DatabaseConnection& connection, const QList<PendingStoredItem>& items)
{
    ClipboardPersistResult result;
    QSet<QString> attachmentIDs;
    for (const PendingStoredItem& item : items) {
        QList<Link> links;
        for (const auto& [role, file] : item.attachments) {
            links.append({role, attachmentID(connection, file, item.createdAt)});
            attachmentIDs.insert(links.last().attachmentID);
        }
        insertItem(connection, item, links);
        ClipboardTermIndex::replace(connection, item.id);
        result.insertedItemIDs.append(item.id);
        result.insertedByteCount += item.byteSize;
    }
    if (!items.isEmpty())
        ClipboardTermIndex::addToItemCount(connection, items.size());
    result.attachmentIDs = QStringList(attachmentIDs.begin(), attachmentIDs.end());
    result.attachmentIDs.sort();
    return result;
}

#pragma once

#include "ClipboardRecords/StoredAttachment.h"
#include "ClipboardRecords/StoredClipboardItem.h"
#include "Database/DatabaseConnection.h"

// How rows of the clipboard database become records. Each function takes the columns that the text beside it names.
namespace ClipboardRows {

inline std::string itemColumnsWithText(const std::string& text)
{
    return "id, content_kind, " + text
        + ", source_bundle_id, source_display_name, content_hash, fingerprint_version,"
          " created_at, last_captured_at, capture_count, last_used_at, use_count, pinned, favorite, byte_size, ut_type,"
          " primary_attachment_id, enrichment_state, searchable_ocr_text, metadata_json";
}
inline const std::string itemColumns = itemColumnsWithText("normalized_text");
// Throws unknownContentKind.
StoredClipboardItem takeItem(DatabaseRows& rows);

inline const std::string attachmentColumns =
    "id, relative_path, checksum, byte_size, media_type, width, height, created_at";
StoredAttachmentRecord takeAttachment(DatabaseRows& rows);

template <typename Record>
QList<Record> all(DatabaseRows rows, Record (*take)(DatabaseRows&))
{
    QList<Record> records;
    while (rows.next())
        records.append(take(rows));
    return records;
}

template <typename Record>
std::optional<Record> first(DatabaseRows rows, Record (*take)(DatabaseRows&))
{
    return rows.next() ? std::optional(take(rows)) : std::nullopt;
}

}

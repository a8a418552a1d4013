#include "ClipboardRecords/ClipboardRows.h"

#include "ClipboardRecords/ClipboardStorageError.h"

namespace {

StoredClipboardContentKind takeContentKind(DatabaseRows& rows)
{
    const auto stored = rows.take<QString>();
    if (const auto kind = fromRawValue<StoredClipboardContentKind>(stored))
        return *kind;
    throw Error(ClipboardStorageError::unknownContentKind, {stored});
}

}

// Braces evaluate from left to right, so the columns arrive in their order.

StoredClipboardItem ClipboardRows::takeItem(DatabaseRows& rows)
{
    using OptionalText = std::optional<QString>;
    return {.id = rows.take<QString>(),
        .contentKind = takeContentKind(rows),
        .normalizedText = rows.take<OptionalText>(),
        .sourceBundleID = rows.take<OptionalText>(),
        .sourceDisplayName = rows.take<OptionalText>(),
        .contentHash = rows.take<QString>(),
        .fingerprintVersion = rows.take<QString>(),
        .createdAt = rows.take<Date>(),
        .lastCapturedAt = rows.take<Date>(),
        .captureCount = rows.take<qint64>(),
        .lastUsedAt = rows.take<std::optional<Date>>(),
        .useCount = rows.take<qint64>(),
        .pinned = rows.take<bool>(),
        .favorite = rows.take<bool>(),
        .byteSize = rows.take<qint64>(),
        .utType = rows.take<OptionalText>(),
        .primaryAttachmentID = rows.take<OptionalText>(),
        .enrichmentState = rows.take<QString>(),
        .searchableOCRText = rows.take<OptionalText>(),
        .metadataJSON = rows.take<QString>()};
}

StoredAttachmentRecord ClipboardRows::takeAttachment(DatabaseRows& rows)
{
    return {.id = rows.take<QString>(),
        .relativePath = rows.take<QString>(),
        .checksum = rows.take<QString>(),
        .byteSize = rows.take<qint64>(),
        .mediaType = rows.take<QString>(),
        .width = rows.take<std::optional<qint64>>(),
        .height = rows.take<std::optional<qint64>>(),
        .createdAt = rows.take<Date>()};
}

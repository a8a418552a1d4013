#include "ClipboardRecords/StoredClipboardItem.h"

#include "ClipboardRecords/ClipboardStorageMetadata.h"

std::optional<QString> StoredClipboardItem::copiedText() const
{
    if (contentKind != StoredClipboardContentKind::color)
        return normalizedText;
    const auto spelling = ClipboardStorageMetadataV2::spellingIn(metadataJSON);
    return spelling ? spelling : normalizedText;
}

std::optional<QString> StoredClipboardItem::readableText() const
{
    const bool isFile = normalizedText && contentKind == StoredClipboardContentKind::fileURL;
    return isFile ? percentDecoded(*normalizedText) : copiedText();
}

#pragma once

#include "Base/Address.h"
#include "Base/Date.h"
#include "Base/Enumeration.h"

enum class StoredClipboardContentKind { text, url, fileURL, image, color, richText };

template <>
inline constexpr auto rawValues<StoredClipboardContentKind> = std::to_array<QLatin1StringView>({
    QLatin1StringView("text"),
    QLatin1StringView("url"),
    QLatin1StringView("file_url"),
    QLatin1StringView("image"),
    QLatin1StringView("color"),
    QLatin1StringView("rich_text"),
});

// How far the recognition of text in an image has come. Whatever is no image stays at `none`.
enum class ClipboardEnrichmentState { none, ocrPending, ocrProcessing, ocrComplete, ocrNoText, ocrFailed };

template <>
inline constexpr auto rawValues<ClipboardEnrichmentState> = std::to_array<QLatin1StringView>({
    QLatin1StringView("none"),
    QLatin1StringView("ocr_pending"),
    QLatin1StringView("ocr_processing"),
    QLatin1StringView("ocr_complete"),
    QLatin1StringView("ocr_no_text"),
    QLatin1StringView("ocr_failed"),
});

// One row of the clipboard history.
struct StoredClipboardItem {
    QString id; // a lower-case UUID
    StoredClipboardContentKind contentKind;
    std::optional<QString> normalizedText; // a text, an address or a colour as captured; images and rich text have none
    std::optional<QString> sourceBundleID;
    std::optional<QString> sourceDisplayName;
    QString contentHash;
    QString fingerprintVersion;
    Date createdAt;
    Date lastCapturedAt; // copying the same again moves it forward; the history is in its order
    qint64 captureCount = 1;
    std::optional<Date> lastUsedAt;
    qint64 useCount = 0;
    bool pinned = false;
    bool favorite = false;
    qint64 byteSize = 0;
    std::optional<QString> utType; // "public.png"
    std::optional<QString> primaryAttachmentID;
    QString enrichmentState; // as stored, even if no ClipboardEnrichmentState is called so
    std::optional<QString> searchableOCRText;
    QString metadataJSON; // a ClipboardStorageMetadataV2

    // What was copied: the text, but a colour as it was spelled.
    std::optional<QString> copiedText() const;
    // What people know it by: the same, but a file's address without its escapes.
    std::optional<QString> readableText() const;

    bool operator==(const StoredClipboardItem&) const = default;
};

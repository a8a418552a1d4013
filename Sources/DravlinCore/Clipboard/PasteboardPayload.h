#pragma once

#include "Clipboard/ClipboardCapturePolicy.h"

#include <QByteArray>

// The formats that are captured; all others stay unread.
enum class ClipboardKnownPasteboardType {
    utf8PlainText,
    utf16ExternalPlainText,
    url,
    fileURL,
    png,
    jpeg,
    heic,
    tiff,
    rtf,
    html,
    normalizedColorRGBA8 // four bytes: red, green, blue, alpha
};

template <>
inline constexpr auto rawValues<ClipboardKnownPasteboardType> = std::to_array<QLatin1StringView>({
    QLatin1StringView("public.utf8-plain-text"),
    QLatin1StringView("public.utf16-external-plain-text"),
    QLatin1StringView("public.url"),
    QLatin1StringView("public.file-url"),
    QLatin1StringView("public.png"),
    QLatin1StringView("public.jpeg"),
    QLatin1StringView("public.heic"),
    QLatin1StringView("public.tiff"),
    QLatin1StringView("public.rtf"),
    QLatin1StringView("public.html"),
    QLatin1StringView("com.dravlin.normalized.color-rgba8"),
});

bool isImage(ClipboardKnownPasteboardType type);
bool isRichText(ClipboardKnownPasteboardType type);

// How much one read of the clipboard may take in. The sources of payloads keep to it; nothing checks again later.
struct ClipboardCaptureLimits {
    qint64 maxItemCount = 64;
    qint64 maxRepresentationsPerItem = 8;
    qint64 maxTextBytes = 4 * 1024 * 1024;
    qint64 maxURLBytes = 64 * 1024;
    qint64 maxRichTextBytes = 8 * 1024 * 1024;
    qint64 maxImageBytes = 48 * 1024 * 1024;
    qint64 maxTotalBytes = 64 * 1024 * 1024;

    // Throws std::invalid_argument for a limit that is out of its range. Whoever keeps limits calls it once.
    void validate() const;
    // The largest representation of a type that is taken.
    qint64 byteLimit(ClipboardKnownPasteboardType type) const;

    bool operator==(const ClipboardCaptureLimits&) const = default;
};

struct PasteboardRawRepresentation {
    ClipboardKnownPasteboardType type;
    QByteArray data;

    bool operator==(const PasteboardRawRepresentation&) const = default;
};

struct PasteboardRawItem {
    qint64 sourceIndex = 0; // its place on the clipboard
    QList<PasteboardRawRepresentation> representations;

    bool operator==(const PasteboardRawItem&) const = default;
};

struct PasteboardPayloadRead {
    qint64 changeCount = 0;
    QList<PasteboardRawItem> items;
    qint64 acceptedByteCount = 0;
    qint64 skippedRepresentationCount = 0;
    qint64 skippedItemCount = 0;

    bool operator==(const PasteboardPayloadRead&) const = default;
};

using PasteboardPayloadReadOutcome = std::variant<PasteboardPayloadRead, PasteboardMovedOn, PasteboardNotReady>;

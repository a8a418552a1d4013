#include "Clipboard/PasteboardPayload.h"

#include <stdexcept>

using enum ClipboardKnownPasteboardType;

bool isImage(ClipboardKnownPasteboardType type) { return type == png || type == jpeg || type == heic || type == tiff; }

bool isRichText(ClipboardKnownPasteboardType type) { return type == rtf || type == html; }

void ClipboardCaptureLimits::validate() const
{
    constexpr qint64 mebibyte = 1024 * 1024;
    const struct {
        qint64 value;
        qint64 maximum;
    } ranges[] = {
        {maxItemCount, 256},
        {maxRepresentationsPerItem, 16},
        {maxTextBytes, 16 * mebibyte},
        {maxURLBytes, mebibyte},
        {maxRichTextBytes, 32 * mebibyte},
        {maxImageBytes, 128 * mebibyte},
        {maxTotalBytes, 128 * mebibyte},
    };
    for (const auto& [value, maximum] : ranges) {
        if (value < 1 || value > maximum)
            throw std::invalid_argument("A limit of the clipboard capture is out of its range");
    }
}

qint64 ClipboardCaptureLimits::byteLimit(ClipboardKnownPasteboardType type) const
{
    if (isImage(type))
        return maxImageBytes;
    if (isRichText(type))
        return maxRichTextBytes;
    if (type == url || type == fileURL)
        return maxURLBytes;
    return type == normalizedColorRGBA8 ? 4 : maxTextBytes;
}

#include "Recording/SystemPasteboardSources.h"

#include "Recording/NativeColor.h"

using enum ClipboardKnownPasteboardType;

namespace {

// What is read of one item, in this order: of each row, the first format that the item has.
QStringList selectTypes(const QSet<QString>& types)
{
    static const QList<QStringList> alternatives = {
        {rawValue(fileURL)},
        {rawValue(url)},
        {rawValue(png), rawValue(jpeg), rawValue(heic), rawValue(tiff)},
        {nativeColorPasteboardType},
        {rawValue(utf8PlainText), rawValue(utf16ExternalPlainText)},
        {rawValue(rtf)},
        {rawValue(html)},
    };
    QStringList selected;
    for (const QStringList& row : alternatives) {
        const auto found =
            std::find_if(row.begin(), row.end(), [&](const QString& type) { return types.contains(type); });
        if (found != row.end())
            selected.append(*found);
    }
    return selected;
}

class BoundedRead {
public:
    BoundedRead(PasteboardContents& contents, const ClipboardCaptureLimits& limits)
        : m_contents(contents), m_limits(limits)
    {
    }

    PasteboardPayloadRead read()
    {
        const auto& itemTypes = m_contents.itemTypes();
        const qint64 itemCount = std::min<qint64>(itemTypes.size(), m_limits.maxItemCount);
        m_read.skippedItemCount = itemTypes.size() - itemCount;
        for (qint64 index = 0; index < itemCount; ++index)
            readItem(index, selectTypes(itemTypes[index]));
        return m_read;
    }

private:
    void readItem(qint64 index, const QStringList& types)
    {
        PasteboardRawItem item{index, {}};
        const qint64 typeCount = std::min<qint64>(types.size(), m_limits.maxRepresentationsPerItem);
        m_read.skippedRepresentationCount += types.size() - typeCount;
        for (const QString& type : types.first(typeCount)) {
            try {
                if (const auto representation = readRepresentation(index, type))
                    item.representations.append(*representation);
            } catch (const Error<DesktopError>&) { // too large, or its program doesn't answer
                ++m_read.skippedRepresentationCount;
            }
        }
        if (!item.representations.isEmpty())
            m_read.items.append(item);
    }

    std::optional<PasteboardRawRepresentation> readRepresentation(qint64 index, const QString& type)
    {
        constexpr qint64 largestNativeColor = 65'536;
        const auto known = fromRawValue<ClipboardKnownPasteboardType>(type);
        const qint64 limit = known ? m_limits.byteLimit(*known) : largestNativeColor;
        const auto data =
            m_contents.data(index, type, std::min(limit, m_limits.maxTotalBytes - m_read.acceptedByteCount));
        if (!data || data->isEmpty())
            return std::nullopt;
        const PasteboardRawRepresentation representation = known
            ? PasteboardRawRepresentation{*known, *data}
            : PasteboardRawRepresentation{normalizedColorRGBA8, NativeColor::toRGBA8(*data)};
        m_read.acceptedByteCount += data->size();
        return representation;
    }

    PasteboardContents& m_contents;
    const ClipboardCaptureLimits& m_limits;
    PasteboardPayloadRead m_read;
};

}

PasteboardPayloadReadOutcome SystemPasteboardPayloadSource::readPayload(
    qint64 expectedChangeCount, const ClipboardCaptureLimits& limits)
{
    if (const qint64 before = m_pasteboard->changeCount(); before != expectedChangeCount)
        return PasteboardMovedOn{before};
    std::unique_ptr<PasteboardContents> contents;
    try {
        contents = m_pasteboard->contents();
    } catch (const Error<DesktopError>& error) {
        if (error.kind == DesktopError::noAnswer)
            return PasteboardNotReady();
        throw;
    }
    PasteboardPayloadRead read = BoundedRead(*contents, limits).read();
    if (const qint64 after = m_pasteboard->changeCount(); after != expectedChangeCount)
        return PasteboardMovedOn{after};
    read.changeCount = expectedChangeCount;
    return read;
}

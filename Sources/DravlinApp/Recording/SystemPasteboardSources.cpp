#include "Recording/SystemPasteboardSources.h"

#include "Recording/NativeColor.h"

using namespace Qt::StringLiterals;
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

// Whether a text only names what was copied, as file managers add it: some by paths and some by half-decoded addresses,
// some one a line and some all on one.
bool onlyNames(const QList<QByteArray>& addresses, const QByteArray& text)
{
    QStringList paths, decoded;
    for (const QByteArray& address : addresses) {
        const QString asText = QString::fromUtf8(address);
        const auto parsed = Address::parse(asText);
        paths.append(parsed ? pathOrAddress(*parsed) : asText);
        decoded.append(percentDecoded(asText));
    }
    QString names = QString::fromUtf8(text).replace("\r\n"_L1, "\n"_L1);
    if (names.endsWith(u'\n'))
        names.chop(1);
    return std::ranges::any_of(QList{u'\n', u' '}, [&](QChar separator) {
        return names == paths.join(separator) || percentDecoded(names) == decoded.join(separator);
    });
}

class BoundedRead {
public:
    BoundedRead(PasteboardContents& contents, const ClipboardCaptureLimits& limits)
        : m_contents(contents), m_limits(limits)
    {
    }

    // Throws noAnswer where the program has given nothing at all in time.
    PasteboardPayloadRead read()
    {
        const auto& itemTypes = m_contents.itemTypes();
        const qint64 itemCount = std::min<qint64>(itemTypes.size(), m_limits.maxItemCount);
        m_read.skippedItemCount = itemTypes.size() - itemCount;
        for (qint64 index = 0; index < itemCount; ++index)
            readItem(index, selectTypes(itemTypes[index]));
        if (m_lacksAnswer && m_read.items.isEmpty())
            throw Error(DesktopError::noAnswer);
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
            } catch (const Error<DesktopError>& error) { // too large, or its program doesn't answer
                ++m_read.skippedRepresentationCount;
                m_lacksAnswer |= error.kind == DesktopError::noAnswer;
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
        auto data = m_contents.data(index, type, std::min(limit, m_limits.maxTotalBytes - m_read.acceptedByteCount));
        if (!data || data->isEmpty())
            return std::nullopt;
        // A text that is the item's own address is known for a repetition, and so is the rich text that goes with it.
        const QList<QByteArray> addresses = known == utf8PlainText ? allAddresses() : QList<QByteArray>();
        if (!addresses.isEmpty() && onlyNames(addresses, *data))
            data = addresses.first();
        const PasteboardRawRepresentation representation = known
            ? PasteboardRawRepresentation{*known, *data}
            : PasteboardRawRepresentation{normalizedColorRGBA8, NativeColor::toRGBA8(*data)};
        m_read.acceptedByteCount += data->size();
        return representation;
    }

    // Of all items, since the text names those beyond the limit, too.
    QList<QByteArray> allAddresses() const
    {
        QList<QByteArray> addresses;
        for (qsizetype index = 0; index < m_contents.itemTypes().size(); ++index) {
            for (const QString& type : {rawValue(fileURL), rawValue(url)}) {
                if (m_contents.itemTypes()[index].contains(type))
                    addresses.append(m_contents.data(index, type, m_limits.maxTotalBytes).value_or(QByteArray()));
            }
        }
        return addresses;
    }

    PasteboardContents& m_contents;
    const ClipboardCaptureLimits& m_limits;
    PasteboardPayloadRead m_read;
    bool m_lacksAnswer = false;
};

}

PasteboardPayloadReadOutcome SystemPasteboardPayloadSource::readPayload(
    qint64 expectedChangeCount, const ClipboardCaptureLimits& limits)
{
    if (const qint64 before = m_pasteboard->changeCount(); before != expectedChangeCount)
        return PasteboardMovedOn{before};
    std::optional<PasteboardPayloadRead> read;
    try {
        read = BoundedRead(*m_pasteboard->contents(), limits).read();
    } catch (const Error<DesktopError>& error) {
        if (error.kind != DesktopError::noAnswer)
            throw;
    }
    if (const qint64 after = m_pasteboard->changeCount(); after != expectedChangeCount)
        return PasteboardMovedOn{after};
    if (!read)
        return PasteboardNotReady();
    read->changeCount = expectedChangeCount;
    return *read;
}

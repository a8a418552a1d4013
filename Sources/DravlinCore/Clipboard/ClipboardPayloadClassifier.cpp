#include "Clipboard/ClipboardPayloadClassifier.h"

#include "Text/CanonicalText.h"
#include "Text/Utf8.h"

#include <QRegularExpression>
#include <QStringDecoder>

#include <algorithm>

using namespace Qt::StringLiterals;

namespace {

using Type = ClipboardKnownPasteboardType;

std::optional<QByteArray> dataOf(const PasteboardRawItem& item, Type type)
{
    const auto found = std::find_if(item.representations.begin(), item.representations.end(),
        [type](const auto& representation) { return representation.type == type; });
    return found == item.representations.end() ? std::nullopt : std::optional(found->data);
}

// Some programs count the end of a C string as part of it.
QString withoutOuterNulls(const QString& text)
{
    const auto isText = [](QChar character) { return !character.isNull(); };
    const auto begin = std::find_if(text.begin(), text.end(), isText);
    const auto end = std::find_if(text.rbegin(), std::make_reverse_iterator(begin), isText).base();
    return text.mid(begin - text.begin(), end - begin);
}

std::optional<QString> decodeUTF8(const PasteboardRawItem& item, Type type)
{
    const auto data = dataOf(item, type);
    const auto text = data ? decodeUtf8(*data) : std::nullopt;
    return text ? std::optional(withoutOuterNulls(*text)) : std::nullopt;
}

std::optional<QString> decodeUTF16(const PasteboardRawItem& item, Type type)
{
    const auto data = dataOf(item, type);
    if (!data || data->size() % 2 != 0)
        return std::nullopt;
    QStringDecoder decode(QStringDecoder::Utf16); // in this machine's byte order unless the text tells its own
    const QString text = decode(*data);
    return text.isValidUtf16() ? std::optional(text) : std::nullopt;
}

std::optional<QString> decodePlainText(const PasteboardRawItem& item)
{
    const auto text = decodeUTF8(item, Type::utf8PlainText);
    return text ? text : decodeUTF16(item, Type::utf16ExternalPlainText);
}

std::optional<Address> decodeAddress(const PasteboardRawItem& item, Type type)
{
    const auto text = decodeUTF8(item, type);
    const auto address = text ? Address::parse(*text) : std::nullopt;
    const bool isWanted =
        address && address->components().scheme && address->hasScheme("file"_L1) == (type == Type::fileURL);
    return isWanted ? address : std::nullopt;
}

std::optional<ClipboardColorContent> colorOf(const QByteArray& rgba8)
{
    if (rgba8.size() != 4)
        return std::nullopt;
    return ClipboardColorContent{quint8(rgba8[0]), quint8(rgba8[1]), quint8(rgba8[2]), quint8(rgba8[3])};
}

// "#fa0", "#fa08", "#ffaa00" or "#ffaa0088"
std::optional<ClipboardColorContent> parseHexColor(const QString& text)
{
    static const QRegularExpression form(u"\\A#([0-9A-Fa-f]{3,4}|[0-9A-Fa-f]{6}|[0-9A-Fa-f]{8})\\z"_s);
    if (!form.match(text).hasMatch())
        return std::nullopt;
    QByteArray digits;
    const int repetitions = text.size() <= 5 ? 2 : 1;
    for (const char digit : text.sliced(1).toLatin1())
        digits.append(repetitions, digit);
    auto color = colorOf(QByteArray::fromHex(digits.leftJustified(8, 'f')));
    color->spelling = text;
    return color;
}

std::optional<ClipboardImageContent> preferredImage(const PasteboardRawItem& item)
{
    constexpr std::pair<Type, ClipboardImageFormat> formats[] = {
        {Type::png, ClipboardImageFormat::png},
        {Type::jpeg, ClipboardImageFormat::jpeg},
        {Type::heic, ClipboardImageFormat::heic},
        {Type::tiff, ClipboardImageFormat::tiff},
    };
    for (const auto& [type, format] : formats) {
        if (const auto data = dataOf(item, type))
            return ClipboardImageContent{format, *data};
    }
    return std::nullopt;
}

QList<ClipboardRichTextRepresentation> richTextRepresentations(const PasteboardRawItem& item)
{
    QList<ClipboardRichTextRepresentation> representations;
    if (const auto rtf = dataOf(item, Type::rtf))
        representations.append({ClipboardRichTextKind::rtf, *rtf});
    if (const auto html = dataOf(item, Type::html))
        representations.append({ClipboardRichTextKind::html, *html});
    return representations;
}

QList<ClipboardCapturedContent> classify(const PasteboardRawItem& item)
{
    QList<ClipboardCapturedContent> contents;
    const auto text = decodePlainText(item);
    const QString trimmed = text.value_or(QString()).trimmed();
    const auto spelledColor = parseHexColor(trimmed);
    const auto color = colorOf(dataOf(item, Type::normalizedColorRGBA8).value_or(QByteArray()));
    if (color)
        contents.append(spelledColor && spelledColor->canonicalHex() == color->canonicalHex() ? *spelledColor : *color);
    const auto file = decodeAddress(item, Type::fileURL);
    if (file)
        contents.append(ClipboardFileURLContent{*file});
    const auto link = decodeAddress(item, Type::url);
    if (link)
        contents.append(ClipboardURLContent{*link});
    if (const auto image = preferredImage(item))
        contents.append(*image);

    const auto richText = richTextRepresentations(item);
    if (!text) {
        if (!richText.isEmpty())
            contents.append(ClipboardRichTextContent{richText});
        return contents;
    }
    const auto repeats = [&trimmed](const std::optional<Address>& address) {
        return address && CanonicalText::equal(trimmed, address->text());
    };
    if (spelledColor) {
        if (!color)
            contents.append(*spelledColor);
    } else if (!repeats(link) && !repeats(file)) {
        contents.append(ClipboardTextContent{*text, richText});
    }
    return contents;
}

}

std::optional<ClipboardCaptureEvent> ClipboardPayloadClassifier::classify(const PasteboardPayloadRead& read,
    Date observedAt, const std::optional<ClipboardSourceApplication>& sourceApplication)
{
    QList<ClipboardCapturedContent> contents;
    for (const PasteboardRawItem& item : read.items)
        contents += ::classify(item);
    if (contents.isEmpty())
        return std::nullopt;
    return ClipboardCaptureEvent{read.changeCount, observedAt, sourceApplication, contents, read.acceptedByteCount};
}

#include "Clipboard/ClipboardPayloadClassifier.h"

#include "Support/Testing.h"

using namespace Qt::StringLiterals;
using enum ClipboardKnownPasteboardType;

namespace {

PasteboardPayloadRead payload(const QList<QList<PasteboardRawRepresentation>>& items)
{
    PasteboardPayloadRead read;
    for (const auto& representations : items)
        read.items.append({read.items.size(), representations});
    return read;
}

QList<ClipboardCapturedContent> contents(const QList<PasteboardRawRepresentation>& representations)
{
    const auto event = ClipboardPayloadClassifier::classify(payload({representations}), {}, {});
    return event ? event->contents : QList<ClipboardCapturedContent>();
}

ClipboardCapturedContent text(const QString& value, const QList<ClipboardRichTextRepresentation>& richText = {})
{
    return ClipboardTextContent{value, richText};
}

const ClipboardRichTextRepresentation rtfForm{ClipboardRichTextKind::rtf, "{\\rtf1}"};
const ClipboardRichTextRepresentation htmlForm{ClipboardRichTextKind::html, "<b>"};

}

TEST(ClipboardPayloadClassifierTests, tellsWhatWasCopied)
{
    const auto link = [](const QString& url) { return ClipboardURLContent{*Address::parse(url)}; };
    const auto file = [](const QString& url) { return ClipboardFileURLContent{*Address::parse(url)}; };
    const auto png8 = ClipboardImageContent{ClipboardImageFormat::png, "8"};
    const ClipboardColorContent red{255, 0, 0, 255};
    const PasteboardRawRepresentation page{url, "HTTPS://Example.org/a%20b"};
    const PasteboardRawRepresentation letter{fileURL, "file:///home/ada/letter.txt"};
    const PasteboardRawRepresentation rgba{normalizedColorRGBA8, "\xFF\0\0\xFF"_ba};

    const struct {
        const char* name;
        QList<PasteboardRawRepresentation> representations;
        QList<ClipboardCapturedContent> contents;
    } cases[] = {
        {"first of a type wins", {{utf8PlainText, "one"}, {utf8PlainText, "two"}}, {text(u"one"_s)}},
        {"blanks stay, nulls go", {{utf8PlainText, "\0 a\0b \n\0\0"_ba}}, {text(u" a\0b \n"_s)}},
        {"empty text", {{utf8PlainText, "\0"_ba}}, {text(u""_s)}},
        {"rich forms go with their text", {{html, "<b>"}, {utf8PlainText, "b"}, {rtf, "{\\rtf1}"}},
            {text(u"b"_s, {rtfForm, htmlForm})}},
        {"rich text alone", {{html, "<b>"}, {rtf, "{\\rtf1}"}}, {ClipboardRichTextContent{{rtfForm, htmlForm}}}},

        {"UTF-16 in place of broken UTF-8", {{utf8PlainText, "a\xC3"}, {utf16ExternalPlainText, "\xFE\xFF\0a"_ba}},
            {text(u"a"_s)}},
        {"UTF-16 of the other byte order",
            {{utf16ExternalPlainText,
                "\xFF\xFE"
                "a\0\0\0"_ba}},
            {text(u"a\0"_s)}},
        {"half a UTF-16 unit",
            {{utf16ExternalPlainText,
                "\xFF\xFE"
                "a\0b"_ba}},
            {}},
        {"half a UTF-16 pair",
            {{utf16ExternalPlainText,
                "\xFF\xFE"
                "a\0\x3D\xD8"_ba}},
            {}},

        {"text repeats the link", {page, {utf8PlainText, " HTTPS://Example.org/a%20b\n"}, {html, "<a>"}},
            {link(u"HTTPS://Example.org/a%20b"_s)}},
        {"text differs from the link", {page, {utf8PlainText, "https://example.org/a%20b"}},
            {link(u"HTTPS://Example.org/a%20b"_s), text(u"https://example.org/a%20b"_s)}},
        {"text repeats the file", {letter, {utf8PlainText, "file:///home/ada/letter.txt"}},
            {file(u"file:///home/ada/letter.txt"_s)}},
        {"not what they pretend to be", {{url, "file:///a"}, {fileURL, "https://example.org"}}, {}},
        {"no address", {{url, "word"}, {fileURL, "file:///\xFF"}}, {}},
        {"address behind nulls", {{url, "\0mailto:a@b\0"_ba}}, {link(u"mailto:a@b"_s)}},

        {"best image", {{tiff, "1"}, {png, "8"}, {jpeg, "2"}}, {png8}},
        {"JPEG before HEIC", {{heic, "1"}, {jpeg, "2"}}, {ClipboardImageContent{ClipboardImageFormat::jpeg, "2"}}},

        {"colour", {rgba, {utf8PlainText, "#00FF00"}, {html, "<b>"}}, {red}},
        {"colour of a wrong size", {{normalizedColorRGBA8, "\xFF\0\0"_ba}, {utf8PlainText, "#F00"}}, {red}},
        {"everything, in order", {{utf8PlainText, "x"}, {png, "8"}, page, letter, rgba},
            {red, file(u"file:///home/ada/letter.txt"_s), link(u"HTTPS://Example.org/a%20b"_s), png8, text(u"x"_s)}},
        {"nothing", {}, {}},
    };
    for (const auto& [name, representations, expected] : cases)
        EXPECT_TRUE(contents(representations) == expected) << name;
}

TEST(ClipboardPayloadClassifierTests, readsColoursThatAreSpelledOut)
{
    const std::pair<QString, QString> colours[] = {{u"  #ff0000\n"_s, u"#FF0000"_s}, {u"#ff000080"_s, u"#FF000080"_s},
        {u"#12ab00ff"_s, u"#12AB00"_s}, {u"#abc"_s, u"#AABBCC"_s}, {u"#abC0"_s, u"#AABBCC00"_s}};
    for (const auto& [spelling, hex] : colours) {
        const auto found = contents({{utf8PlainText, spelling.toUtf8()}});
        ASSERT_EQ(found.size(), 1);
        ASSERT_TRUE(std::holds_alternative<ClipboardColorContent>(found[0])) << spelling.toStdString();
        EXPECT_EQ(std::get<ClipboardColorContent>(found[0]).canonicalHex(), hex);
        EXPECT_EQ(std::get<ClipboardColorContent>(found[0]).spelling, spelling.trimmed());
    }
    const auto both = contents({{normalizedColorRGBA8, "\xFF\0\0\xFF"_ba}, {utf8PlainText, "#F00"}});
    EXPECT_EQ(std::get<ClipboardColorContent>(both.at(0)).spelling, u"#F00"_s);
    for (const QString& other :
        {u"#ab"_s, u"#abcde"_s, u"#abcdef0"_s, u"#ggg"_s, u"# abc"_s, u"abc"_s, u"#ａｂｃ"_s, u"#abc #abc"_s, u"#"_s})
        EXPECT_TRUE(contents({{utf8PlainText, other.toUtf8()}}) == QList{text(other)}) << other.toStdString();
}

TEST(ClipboardPayloadClassifierTests, makesOneEventOfAllItems)
{
    PasteboardPayloadRead read = payload({{{utf8PlainText, "a"}}, {{url, "word"}}, {{utf8PlainText, "b"}}});
    read.changeCount = 7;
    read.acceptedByteCount = 6;
    const Date observedAt(std::chrono::seconds(5));
    const ClipboardSourceApplication editor(u"org.example.Editor"_s, u"Editor"_s);
    const ClipboardCaptureEvent expected{7, observedAt, editor, {text(u"a"_s), text(u"b"_s)}, 6};
    EXPECT_TRUE(ClipboardPayloadClassifier::classify(read, observedAt, editor) == expected);
    EXPECT_FALSE(ClipboardPayloadClassifier::classify(payload({{}, {{url, "word"}}}), observedAt, editor));
}

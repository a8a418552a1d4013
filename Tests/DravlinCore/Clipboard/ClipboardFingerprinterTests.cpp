#include "Clipboard/ClipboardFingerprinter.h"

#include "Support/Testing.h"

using namespace Qt::StringLiterals;

namespace {

ClipboardCapturedContent text(const QString& value, const QList<ClipboardRichTextRepresentation>& richText = {})
{
    return ClipboardTextContent{value, richText};
}

ClipboardCapturedContent link(const QString& url) { return ClipboardURLContent{*Address::parse(url)}; }

ClipboardCapturedContent file(const QString& url) { return ClipboardFileURLContent{*Address::parse(url)}; }

}

// The history of every user is full of such values: none of them may ever come out differently.
TEST(ClipboardFingerprinterTests, givesTheStoredValues)
{
    const ClipboardRichTextRepresentation rtf{ClipboardRichTextKind::rtf, "{\\rtf1}"};
    const ClipboardRichTextRepresentation html{ClipboardRichTextKind::html, "<b>x</b>"};
    const std::pair<ClipboardCapturedContent, QString> cases[] = {
        {text(u"abc"_s), u"0f930647e423f15d3090ab752e9a0ba641efd45982cdba6a8d4d86e27f041518"_s},
        {text(u"abc"_s, {rtf, html}), u"741e1cd0b051ac916f8a4f8df9315e7af86adea3098a5b5a948d7779c3a84de9"_s},
        {link(u"HTTPS://Example.ORG:443?q=1"_s), u"f0ec98577cbb138138f65e51f88730831ff032be0cb5693041a56ffa2dcc465f"_s},
        {file(u"file://Server/share/./a%20b/../c%C3%A9/"_s),
            u"2b50f66a2356c4f7cad1ccda7d62af54798bc3769cb6b9f9e21301723164806d"_s},
        {ClipboardImageContent{ClipboardImageFormat::png, "\x89PNG"},
            u"ea4065c4e40161633fb6c9e35a884e2737c9f5599dc0be2f188c64e9e6d2e160"_s},
        {ClipboardColorContent{0x12, 0xAB, 0, 0xFF},
            u"237a3d1548fbe455d8a4f1a2c1ae46aef6656d680528d7650469e06552db17d2"_s},
        {ClipboardRichTextContent{{rtf, html}}, u"ee11ab3b0cc1f194745eebd15dd6ae900c4587012488d66e676a349405c84bf7"_s},
    };
    for (const auto& [content, value] : cases) {
        const auto made = ClipboardFingerprinter::fingerprint(content);
        EXPECT_EQ(made.version, u"normalized-sha256-v2"_s);
        EXPECT_EQ(made.value, value) << content.index();
    }
}

TEST(ClipboardFingerprinterTests, mergesWhatIsTheSameAndNothingElse)
{
    const ClipboardRichTextRepresentation rtf{ClipboardRichTextKind::rtf, "a"};
    const ClipboardRichTextRepresentation html{ClipboardRichTextKind::html, "a"};
    const ClipboardRichTextRepresentation otherHTML{ClipboardRichTextKind::html, "b"};
    const QString page = u"https://example.org/Page?q#top"_s;
    const struct {
        ClipboardCapturedContent content;
        QList<ClipboardCapturedContent> same;
        QList<ClipboardCapturedContent> others;
    } cases[] = {
        {text(u"Café\n\nx"_s), {text(u"Cafe\u0301\r\n\rx"_s)},
            {text(u"café\n\nx"_s), text(u"Café\n\nx "_s), text(u"Café\n\nx"_s, {html})}},
        {text(u"東"_s), {}, {text(u"\uFEFF東"_s), text(u"\uFFFE\u7167"_s)}}, // no marks of byte order
        {text(u"x"_s, {rtf, html, otherHTML}), {text(u"x"_s, {html, otherHTML, rtf})},
            {text(u"x"_s, {rtf, otherHTML, html})}},
        {link(u"http://example.org"_s), {link(u"HTTP://EXAMPLE.org:80/"_s)},
            {link(u"http://example.org:443"_s), link(u"https://example.org"_s), text(u"http://example.org/"_s)}},
        {link(page), {link(u"https://example.org:443/Page?q#top"_s)},
            {link(page.toLower()), link(u"https://example.org/Page/?q#top"_s), link(u"https://example.org/Page#top"_s),
                link(u"https://example.org/Page?q"_s), link(u"https://me@example.org/Page?q#top"_s)}},
        {file(u"file:///a/b%20c"_s),
            {file(u"FILE://localhost/a/b%20c//"_s), file(u"file:/a/./x/../b%20c"_s), file(u"file:///a/%62%20c/"_s)},
            {file(u"file://server/a/b%20c"_s), file(u"file:///a/B%20c"_s), file(u"file:///a"_s)}},
        {file(u"file:///"_s), {file(u"file:///.."_s)}, {file(u"file:///a"_s)}},
        {file(u"file:///%FF"_s), {}, {file(u"file:///%FE"_s)}}, // names that are no text
        {ClipboardImageContent{ClipboardImageFormat::png, "x"}, {},
            {ClipboardImageContent{ClipboardImageFormat::tiff, "x"}}},
    };
    const auto fingerprint = &ClipboardFingerprinter::fingerprint;
    for (const auto& [content, same, others] : cases) {
        const auto index = &content - &cases[0].content;
        for (const auto& equal : same)
            EXPECT_EQ(fingerprint(content), fingerprint(equal)) << index;
        for (const auto& other : others)
            EXPECT_NE(fingerprint(content), fingerprint(other)) << index;
    }
}

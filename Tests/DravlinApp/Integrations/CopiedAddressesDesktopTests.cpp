#include "Recording/SystemPasteboardSources.h"

#include "Clipboard/ClipboardPayloadClassifier.h"
#include "Support/ClipboardOwner.h"
#include "Support/Testing.h"

using namespace Qt::StringLiterals;

namespace {

PasteboardPayloadRead readOf(const QMap<QByteArray, QByteArray>& formats)
{
    const auto pasteboard = Pasteboard::general();
    const ClipboardOwner program(formats);
    return std::get<PasteboardPayloadRead>(
        SystemPasteboardPayloadSource(pasteboard).readPayload(pasteboard->changeCount(), {}));
}

}

TEST(CopiedAddressesDesktopTests, countOnceWhateverRepeatsThem)
{
    const QByteArray files = "# two files\r\nfile:///tmp/a%20b%20%26%20%231\r\nfile:///tmp/c\r\n";
    const ClipboardFileURLContent first{*Address::parse(u"file:///tmp/a%20b%20%26%20%231"_s)};
    const ClipboardFileURLContent second{*Address::parse(u"file:///tmp/c"_s)};
    const QList<ClipboardRichTextRepresentation> html = {{ClipboardRichTextKind::html, "<a>"}};
    struct {
        QByteArray addresses, text;
        QList<ClipboardCapturedContent> contents;
    } const cases[] = {
        {files, "/tmp/a b & #1\n/tmp/c", {first, second}},
        {files, "/tmp/a b & #1 /tmp/c", {first, second}}, // GNOME Files
        {files, "file:///tmp/a%20b%20%26%20%231\nfile:///tmp/c\n", {first, second}},
        {files, "file:///tmp/a b & %231\nfile:///tmp/c", {first, second}}, // Dolphin
        {files, "/tmp/c", {first, ClipboardTextContent{u"/tmp/c"_s, html}, second}},
        {files, "notes", {first, ClipboardTextContent{u"notes"_s, html}, second}},
        {"https://example.org", "https://example.org",
            {ClipboardURLContent{*Address::parse(u"https://example.org"_s)}}},
        {"no address", "no address", {ClipboardTextContent{u"no address"_s, html}}},
    };
    for (const auto& [addresses, text, contents] : cases) {
        const auto read = readOf({{"text/uri-list", addresses}, {"UTF8_STRING", text}, {"text/html", "<a>"}});
        const auto event = ClipboardPayloadClassifier::classify(read, {}, {});
        EXPECT_TRUE(event && event->contents == contents) << text.toStdString();
    }
}

TEST(CopiedAddressesDesktopTests, areCountedBeyondTheLimit)
{
    const PasteboardPayloadRead read = readOf({{"text/uri-list", "file:///a\r\n"_ba.repeated(70)}});
    EXPECT_EQ(read.items.size(), 64);
    EXPECT_EQ(read.skippedItemCount, 6);
}

#include "Recording/SystemPasteboardSources.h"

#include "Support/Testing.h"

using namespace Qt::StringLiterals;
using enum ClipboardKnownPasteboardType;

namespace {

class SystemPasteboardSourcesTests : public testing::Test {
protected:
    PasteboardPayloadRead read(const QList<PasteboardRepresentation>& item, const ClipboardCaptureLimits& limits = {})
    {
        m_pasteboard->write(item);
        return std::get<PasteboardPayloadRead>(m_source.readPayload(m_pasteboard->changeCount(), limits));
    }
    static QList<ClipboardKnownPasteboardType> types(const PasteboardPayloadRead& read)
    {
        QList<ClipboardKnownPasteboardType> types;
        for (const PasteboardRawRepresentation& representation : read.items.value(0).representations)
            types.append(representation.type);
        return types;
    }

    // Another program copies while it is being read.
    struct OvertakenPasteboard final : Pasteboard {
        qint64 changeCount() override { return count; }
        QSet<QString> typeNames(const PasteboardPatience&) override { return {}; }
        std::unique_ptr<PasteboardContents> contents(const PasteboardPatience&) override
        {
            ++count;
            return Pasteboard::named(u"sources"_s)->contents();
        }
        void write(const QList<PasteboardRepresentation>&) override { }
        void waitUntilReplaced() override { }
        qint64 count = 1;
    };

    const std::shared_ptr<Pasteboard> m_pasteboard = Pasteboard::named(u"sources"_s);
    SystemPasteboardPayloadSource m_source{m_pasteboard};
};

}

TEST_F(SystemPasteboardSourcesTests, readOneFormatOfAKind)
{
    const PasteboardPayloadRead everything = read({{u"public.html"_s, "h"}, {u"public.rtf"_s, "r"},
        {u"public.utf16-external-plain-text"_s, "1"}, {u"public.utf8-plain-text"_s, "8"}, {u"public.tiff"_s, "t"},
        {u"public.heic"_s, "h"}, {u"public.jpeg"_s, "j"}, {u"public.url"_s, "u"}, {u"public.file-url"_s, "f"},
        {u"application/x-unknown"_s, "?"}, {u"com.dravlin.normalized.color-rgba8"_s, "abcd"}});
    EXPECT_EQ(types(everything), (QList{fileURL, url, jpeg, utf8PlainText, rtf, html}));
    EXPECT_EQ(everything.acceptedByteCount, 6);
    EXPECT_EQ(everything.skippedRepresentationCount, 0);
}

TEST_F(SystemPasteboardSourcesTests, keepToTheLimits)
{
    const QList<PasteboardRepresentation> item = {
        {u"public.url"_s, "a:b"}, {u"public.utf8-plain-text"_s, QByteArray(64, 'x')}, {u"public.html"_s, ""}};
    struct {
        ClipboardCaptureLimits limits;
        QList<ClipboardKnownPasteboardType> types;
        qint64 skipped;
    } const cases[] = {
        {{.maxTextBytes = 64}, {url, utf8PlainText}, 0},
        {{.maxTextBytes = 63}, {url}, 1},
        {{.maxTotalBytes = 67}, {url, utf8PlainText}, 0},
        {{.maxTotalBytes = 66}, {url}, 1},
        {{.maxRepresentationsPerItem = 1}, {url}, 2},
    };
    for (const auto& [limits, expected, skipped] : cases) {
        const PasteboardPayloadRead found = read(item, limits);
        EXPECT_EQ(types(found), expected);
        EXPECT_EQ(found.skippedRepresentationCount, skipped);
    }
}

TEST_F(SystemPasteboardSourcesTests, readColorsInOneByteForEachChannel)
{
    const quint16 channels[] = {0x3333, 0, 0x7FFF, 0xFFFF};
    const QByteArray native(reinterpret_cast<const char*>(channels), sizeof channels);
    const PasteboardPayloadRead color = read({{nativeColorPasteboardType, native}});
    EXPECT_EQ(color.items.value(0).representations,
        (QList<PasteboardRawRepresentation>{{normalizedColorRGBA8, QByteArray("\x33\x00\x7F\xFF", 4)}}));
    EXPECT_EQ(read({{nativeColorPasteboardType, "red"}}).skippedRepresentationCount, 1);
}

TEST_F(SystemPasteboardSourcesTests, readNothingOfALaterCopy)
{
    m_pasteboard->write({{u"public.utf8-plain-text"_s, "new"}});
    const qint64 now = m_pasteboard->changeCount();
    EXPECT_EQ(m_source.readPayload(now - 1, {}), PasteboardPayloadReadOutcome(PasteboardMovedOn{now}));
    SystemPasteboardPayloadSource overtaken(std::make_shared<OvertakenPasteboard>());
    EXPECT_EQ(overtaken.readPayload(1, {}), PasteboardPayloadReadOutcome(PasteboardMovedOn{2}));
}

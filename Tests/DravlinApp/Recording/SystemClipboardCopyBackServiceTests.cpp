#include "Recording/SystemClipboardCopyBackService.h"

#include "Clipboard/ClipboardPayloadClassifier.h"
#include "Recording/SystemPasteboardSources.h"
#include "Support/Testing.h"

using namespace Qt::StringLiterals;

namespace {

class SystemClipboardCopyBackServiceTests : public testing::Test {
protected:
    void write(const ClipboardCopyBackContent& content)
    {
        const qint64 changeCount = m_service.write({u"id"_s, content});
        EXPECT_EQ(changeCount, m_pasteboard->changeCount());
    }

    const std::shared_ptr<Pasteboard> m_pasteboard = Pasteboard::named(u"copy back"_s);
    const SystemClipboardCopyBackService m_service{m_pasteboard};
};

}

// What comes back is captured once more, and must not become another item.
TEST_F(SystemClipboardCopyBackServiceTests, givesBackWhatWasCaptured)
{
    const QList<ClipboardCopyBackBinaryRepresentation> html = {{u"public.html"_s, "<b>a</b>"}};
    const QList<ClipboardRichTextRepresentation> capturedHTML = {{ClipboardRichTextKind::html, "<b>a</b>"}};
    struct {
        ClipboardCopyBackContent content;
        ClipboardCapturedContent captured;
        std::optional<QByteArray> plainText; // what most programs paste
    } const cases[] = {
        {ClipboardCopyBackText{u" a "_s, html}, ClipboardTextContent{u" a "_s, capturedHTML}, " a "},
        {ClipboardCopyBackURL{*Address::parse(u"https://Example.org/x"_s)},
            ClipboardURLContent{*Address::parse(u"https://Example.org/x"_s)}, "https://Example.org/x"},
        {ClipboardCopyBackFileURL{*Address::parse(u"file:///tmp/a%20b"_s)},
            ClipboardFileURLContent{*Address::parse(u"file:///tmp/a%20b"_s)}, "/tmp/a b"},
        {ClipboardCopyBackFileURL{*Address::parse(u"file:///tmp/a%0Ab"_s)},
            ClipboardFileURLContent{*Address::parse(u"file:///tmp/a%0Ab"_s)}, "file:///tmp/a%0Ab"},
        {ClipboardCopyBackImage{{u"public.png"_s, "picture"}},
            ClipboardImageContent{ClipboardImageFormat::png, "picture"}, std::nullopt},
        {ClipboardCopyBackColorHex{u"#11223344"_s, u"#1234"_s}, ClipboardColorContent{0x11, 0x22, 0x33, 0x44}, "#1234"},
        {ClipboardCopyBackColorHex{u"ff8800"_s}, ClipboardColorContent{0xFF, 0x88, 0, 0xFF}, "#FF8800"},
        {ClipboardCopyBackRichText{html}, ClipboardRichTextContent{capturedHTML}, std::nullopt},
    };
    SystemPasteboardPayloadSource source(m_pasteboard);
    for (const auto& [content, captured, plainText] : cases) {
        write(content);
        const auto read = source.readPayload(m_pasteboard->changeCount(), {});
        const auto classified = ClipboardPayloadClassifier::classify(std::get<PasteboardPayloadRead>(read), {}, {});
        ASSERT_TRUE(classified);
        EXPECT_EQ(classified->contents, QList{captured}) << plainText.value_or("").toStdString();
        EXPECT_EQ(m_pasteboard->contents()->data(0, u"public.utf8-plain-text"_s, 100), plainText);
    }
}

// As Tk's programs do.
TEST_F(SystemClipboardCopyBackServiceTests, noticesAnotherTextOfTheSameChange)
{
    const qint64 change = m_service.write({u"id"_s, ClipboardCopyBackText{u"newer"_s, {}}});
    EXPECT_TRUE(m_service.isThere({u"id"_s, ClipboardCopyBackText{u"newer"_s, {}}}, change));
    for (const QString& older : {u"old"_s, u"older"_s, u"much older"_s})
        EXPECT_FALSE(m_service.isThere({u"id"_s, ClipboardCopyBackText{older, {}}}, change));
}

// Without a text, a file can't be pasted into an editor. One that was cut is to be moved.
TEST_F(SystemClipboardCopyBackServiceTests, writesACopiedFileAnewThatHasNoText)
{
    const ClipboardCopyBackPayload file{u"id"_s, ClipboardCopyBackFileURL{*Address::parse(u"file:///tmp/a"_s)}};
    const PasteboardRepresentation address{u"public.file-url"_s, "file:///tmp/a"};
    const auto isThere = [&] { return m_service.isThere(file, m_pasteboard->changeCount()); };
    m_pasteboard->write({address});
    EXPECT_FALSE(isThere());
    m_pasteboard->write({address, {u"application/x-kde-cutselection"_s, "1"}});
    EXPECT_TRUE(isThere());
    m_service.write(file);
    EXPECT_TRUE(isThere());
}

TEST_F(SystemClipboardCopyBackServiceTests, leavesTheClipboardAloneWhenItCannotWrite)
{
    write(ClipboardCopyBackText{u"before"_s, {}});
    const qint64 before = m_pasteboard->changeCount();
    for (const QString& color : {u"#12345"_s, u"#1234567"_s, u"#12345g"_s, u"##12345"_s, u""_s, u"＃123456"_s}) {
        EXPECT_EQ(errorOf<CopyBackError>([&] { write(ClipboardCopyBackColorHex{color}); }), CopyBackError::invalidColor)
            << color.toStdString();
    }
    EXPECT_EQ(errorOf<CopyBackError>([&] { write(ClipboardCopyBackRichText{}); }), CopyBackError::emptyPayload);
    EXPECT_EQ(m_pasteboard->changeCount(), before);
}

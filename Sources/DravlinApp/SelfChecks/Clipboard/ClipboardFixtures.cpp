#include "SelfChecks/Clipboard/ClipboardFixtures.h"

#include "Recording/NativeColor.h"

#include <QBuffer>
#include <QImage>
#include <QPainter>
#include <QRandomGenerator>

using namespace Qt::StringLiterals;
using Type = ClipboardKnownPasteboardType;

namespace {

FixtureCopy copyOf(const QImage& image)
{
    QBuffer png;
    image.save(&png, "PNG");
    return {{{rawValue(Type::png), png.data()}}, ClipboardImageContent{ClipboardImageFormat::png, png.data()}};
}

}

std::shared_ptr<Pasteboard> newPrivatePasteboard()
{
    return Pasteboard::named("com.dravlin.acceptance.pasteboard."_L1 + newUpperCaseUUID());
}

std::optional<ClipboardCaptureEvent> captureNow(ClipboardCapturePipeline& pipeline, Pasteboard& pasteboard)
{
    return pipeline.capture({pasteboard.changeCount(), currentDate()});
}

PrivateSuite newPolicySuite() { return PrivateSuite(u"com.dravlin.acceptance.clipboard-policy."_s); }

ClipboardSourceApplication fixtureApplication() { return {u"com.dravlin.acceptance.source"_s, u"Acceptance Source"_s}; }

FixtureCopy FixtureCopy::text(const QString& text)
{
    return {{{rawValue(Type::utf8PlainText), text.toUtf8()}}, ClipboardTextContent{text, {}}};
}

FixtureCopy FixtureCopy::longText(int number)
{
    constexpr qsizetype size = 4096;
    QString words = u"Copy %1:"_s.arg(number);
    for (int word = 0; words.size() < size; ++word)
        words += u" word%1"_s.arg(word % 100);
    return text(words.first(size));
}

FixtureCopy FixtureCopy::formattedText(const QString& text)
{
    const QByteArray html = "<b>" + text.toUtf8() + "</b>";
    return {{{rawValue(Type::utf8PlainText), text.toUtf8()}, {rawValue(Type::html), html}},
        ClipboardTextContent{text, {{ClipboardRichTextKind::html, html}}}};
}

FixtureCopy FixtureCopy::link(const QString& address)
{
    return {{{rawValue(Type::url), address.toUtf8()}}, ClipboardURLContent{Address::parse(address).value()}};
}

FixtureCopy FixtureCopy::image(int number, int side)
{
    QImage noise(side, side, QImage::Format_ARGB32);
    QRandomGenerator(quint32(number)).fillRange(reinterpret_cast<quint32*>(noise.bits()), side * side);
    return copyOf(noise);
}

FixtureCopy FixtureCopy::printed(const QString& line)
{
    QImage paper(600, 80, QImage::Format_RGB32);
    paper.fill(Qt::white);
    QPainter painter(&paper);
    QFont font = painter.font();
    font.setPixelSize(16);
    painter.setFont(font);
    painter.drawText(paper.rect(), Qt::AlignCenter, line);
    return copyOf(paper);
}

FixtureCopy FixtureCopy::ofKind(StoredClipboardContentKind kind)
{
    switch (kind) {
    case StoredClipboardContentKind::text:
        return formattedText(u"Grüße from Dravlin"_s);
    case StoredClipboardContentKind::url:
        return link(u"https://example.org/acceptance?copy=1"_s);
    case StoredClipboardContentKind::fileURL: {
        const QString address = u"file:///tmp/Dravlin%20Acceptance.txt"_s;
        return {
            {{rawValue(Type::fileURL), address.toUtf8()}}, ClipboardFileURLContent{Address::parse(address).value()}};
    }
    case StoredClipboardContentKind::image:
        return image(0);
    case StoredClipboardContentKind::color: {
        const ClipboardColorContent color{0x12, 0xAB, 0x00, 0x7F, u"#12ab007f"_s};
        return {{{nativeColorPasteboardType, NativeColor::from(color)},
                    {rawValue(Type::utf8PlainText), color.spelling->toUtf8()}},
            color};
    }
    case StoredClipboardContentKind::richText: {
        const QByteArray rtf = R"({\rtf1 Dravlin})";
        return {{{rawValue(Type::rtf), rtf}}, ClipboardRichTextContent{{{ClipboardRichTextKind::rtf, rtf}}}};
    }
    }
    Q_UNREACHABLE();
}

FixtureHistory::FixtureHistory(const QString& area)
    : folder(FixtureFolder::temporary(u"dravlin-clipboard-%1-"_s.arg(area))),
      storage(std::make_shared<ClipboardStorage>(ClipboardStoragePaths(folder.pathOf(u"Clipboard"_s))))
{
}

ClipboardPersistResult FixtureHistory::persist(const QList<ClipboardCapturedContent>& contents, Date observedAt) const
{
    return storage->persist(
        {.observedAt = observedAt, .sourceApplication = fixtureApplication(), .contents = contents});
}

QString FixtureHistory::insert(const FixtureCopy& copy, Date observedAt) const
{
    return persist({copy.content}, observedAt).insertedItemIDs.value(0);
}

QStringList FixtureHistory::attachmentFiles() const
{
    return AttachmentStore(storage->paths().attachments).allStoredRelativePaths().values();
}

bool areAttachmentsIntact(const ClipboardStorage& storage)
{
    return std::ranges::all_of(storage.verifyAttachments(), [](const AttachmentHealthRecord& record) {
        return std::holds_alternative<AttachmentAvailable>(record.integrity);
    });
}

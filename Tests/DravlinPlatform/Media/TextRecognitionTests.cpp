#include "Media/TextRecognition.h"

#include "Support/Testing.h"

#include <QBuffer>
#include <QPainter>

using namespace Qt::StringLiterals;

namespace {

constexpr QSize pictureSize{640, 200};

QImage pictureOf(const QStringList& lines, const QColor& ink, const QColor& paper)
{
    QImage picture(pictureSize, QImage::Format_ARGB32);
    picture.fill(paper);
    QPainter painter(&picture);
    QFont font(u"Inter"_s);
    font.setPixelSize(13); // as on most screens
    painter.setFont(font);
    painter.setPen(ink);
    for (qsizetype line = 0; line < lines.size(); ++line)
        painter.drawText(QPointF(40, 50 + 100 * double(line)), lines[line]);
    return picture;
}

QStringList textsOf(const QList<RecognizedLine>& lines)
{
    QStringList texts;
    for (const RecognizedLine& line : lines)
        texts.append(line.text);
    return texts;
}

}

TEST(TextRecognitionTests, readsSmallTextWhateverItsColours)
{
    const QStringList lines{u"Invoice 4711 is due on Friday"_s, u"Pay to the harbour office"_s};
    const std::pair<QColor, QColor> inkAndPaper[] = {
        {Qt::black, Qt::white}, {Qt::white, Qt::black}, {Qt::black, Qt::transparent}, {Qt::white, Qt::transparent}};
    for (const auto& [ink, paper] : inkAndPaper)
        EXPECT_EQ(textsOf(TextRecognition::linesIn(pictureOf(lines, ink, paper))), lines);

    const auto second = TextRecognition::linesIn(pictureOf(lines, Qt::black, Qt::white)).at(1);
    const QRectF pixels(second.box.x() * pictureSize.width(), second.box.y() * pictureSize.height(),
        second.box.width() * pictureSize.width(), second.box.height() * pictureSize.height());
    EXPECT_TRUE(QRectF(35, 130, 200, 30).contains(pixels)) << pixels.y() << " to " << pixels.bottom();
}

TEST(TextRecognitionTests, findsNothingWhereNothingIsWritten)
{
    EXPECT_EQ(textsOf(TextRecognition::linesIn(pictureOf({}, Qt::black, Qt::white))), QStringList());
}

TEST(TextRecognitionTests, refusesWhatIsNoWholePicture)
{
    QBuffer file;
    pictureOf({u"Here"_s}, Qt::black, Qt::white).save(&file, "PNG");
    ASSERT_EQ(textsOf(TextRecognition::linesIn(file.data())), QStringList{u"Here"_s});
    for (const QByteArray& bytes : {file.data().first(60), QByteArray("/etc/hostname\n"), QByteArray()}) {
        EXPECT_EQ(errorOf<TextRecognitionError>([&] { TextRecognition::linesIn(bytes); }),
            TextRecognitionError::unreadablePicture);
    }
}

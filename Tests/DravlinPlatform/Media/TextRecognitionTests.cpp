#include "Media/TextRecognition.h"

#include "Support/Testing.h"

#include <QBuffer>
#include <QFile>
#include <QPainter>
#include <QScopeGuard>
#include <QTemporaryDir>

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

// What becomes of words that the engine finds, each with how sure it is, and "/" between lines. By one grey for the
// whole picture it may find others, or "fail". A program stands in for it, since it would need large data for some
// languages.
QStringList textsFrom(const QByteArray& words, const QByteArray& wordsByOneGrey = {})
{
    const auto quoted = [](QByteArray each) { return '\'' + each.replace(" ", "' '") + '\''; };
    const QTemporaryDir folder;
    QFile engine(folder.filePath(u"tesseract"_s));
    EXPECT_TRUE(engine.open(QFile::WriteOnly));
    engine.write("#!/bin/sh\nbegin() { printf '4\\t1\\t1\\t1\\t1\\t0\\t0\\t0\\t9\\t9\\t-1\\t\\n'; }\nbegin\n"
                 "case \"$*\" in\n*thresholding*) set -- "
        + quoted(words) + " ;;\n*) set -- " + quoted(wordsByOneGrey.isEmpty() ? words : wordsByOneGrey)
        + " ;;\nesac\nfor word; do\n[ \"$word\" = / ] && begin && continue\n"
          "[ \"$word\" = fail ] && exit 1\n"
          "printf '5\\t1\\t1\\t1\\t1\\t1\\t0\\t0\\t9\\t9\\t%s\\t%s\\n' \"${word%%:*}\" \"${word#*:}\"\ndone\n");
    engine.close();
    engine.setPermissions(QFile::ReadOwner | QFile::ExeOwner);
    const QByteArray path = qgetenv("PATH");
    const auto afterwards = qScopeGuard([&] { qputenv("PATH", path); });
    qputenv("PATH", folder.path().toUtf8() + ':' + path);
    return textsOf(TextRecognition::linesIn(pictureOf({}, Qt::black, Qt::white)));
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

TEST(TextRecognitionTests, readsLightAndDarkWindowsOnADarkDesktop)
{
    const QStringList lines{u"Invoice 4711 is due on Friday"_s, u"Pay to the harbour office"_s};
    const QStringList others{u"The ferry leaves at seven"_s, u"Bring the green tent"_s};
    QImage desktop(1280, 800, QImage::Format_RGB32);
    desktop.fill(QColor(16, 24, 40));
    QPainter painter(&desktop);
    painter.drawImage(300, 100, pictureOf(lines, QColor(134, 134, 139), Qt::white));
    painter.drawImage(300, 450, pictureOf(others, QColor(230, 230, 230), QColor(49, 54, 59)));
    painter.end();
    EXPECT_EQ(textsOf(TextRecognition::linesIn(desktop)), lines + others);
}

TEST(TextRecognitionTests, readsADarkMessageBetweenABlackBarAndAColouredDesktop)
{
    const QStringList lines{u"Invoice 4711 is due on Friday"_s, u"Pay to the harbour office"_s};
    QImage desktop(1280, 800, QImage::Format_RGB32);
    QPainter painter(&desktop);
    QLinearGradient blue(0, 0, desktop.width(), desktop.height());
    blue.setColorAt(0, QColor(36, 60, 75));
    blue.setColorAt(1, QColor(40, 110, 150));
    painter.fillRect(desktop.rect(), blue);
    painter.fillRect(0, 0, desktop.width(), 32, Qt::black);
    painter.drawImage(300, 100, pictureOf(lines, Qt::white, QColor(80, 80, 86)));
    painter.end();
    EXPECT_EQ(textsOf(TextRecognition::linesIn(desktop)), lines);
}

TEST(TextRecognitionTests, readsLinesWithDotsUnderMisspeltWords)
{
    const QStringList lines{u"Invoice 4711 is due on Friday"_s, u"Pay to the harbour office"_s};
    QImage picture = pictureOf(lines, Qt::black, Qt::white);
    QPainter painter(&picture);
    for (const QRect& word : {QRect(40, 52, 45, 2), QRect(120, 52, 45, 2), QRect(40, 152, 45, 2)}) {
        for (int x = word.left(); x < word.right(); x += 3)
            painter.fillRect(x, word.top(), 2, word.height(), QColor(224, 27, 36));
    }
    painter.end();
    EXPECT_EQ(textsOf(TextRecognition::linesIn(picture)), lines);
}

TEST(TextRecognitionTests, readsWhatTouchesTheEdge)
{
    QImage prices = pictureOf({}, Qt::white, Qt::black);
    QPainter painter(&prices);
    QFont font(u"Inter"_s);
    font.setPixelSize(13);
    painter.setFont(font);
    painter.setPen(Qt::white);
    painter.drawText(QRect(40, 26, 100, 80), 0, u"Bread\nButter\nCheese"_s);
    painter.drawText(QRect(200, 26, 60, 80), Qt::AlignRight, u"2.40\n3.15\n7.80"_s);
    painter.end();
    QRect written;
    for (int y = 0; y < prices.height(); ++y) {
        for (int x = 0; x < prices.width(); ++x) {
            if (prices.pixelColor(x, y) != Qt::black)
                written |= QRect(x, y, 1, 1);
        }
    }
    EXPECT_EQ(textsOf(TextRecognition::linesIn(prices.copy(written))),
        QStringList({u"Bread 2.40"_s, u"Butter 3.15"_s, u"Cheese 7.80"_s}));
}

TEST(TextRecognitionTests, putsBlanksOnlyWhereAScriptHasThem)
{
    EXPECT_EQ(textsFrom("90:会議 90:は 90:、 90:Room 90:12 90:で 90:す 90:。 90:ประ 90:ชุม 90:회의 90:시작"),
        QStringList{u"会議は、 Room 12 です。ประชุม 회의 시작"_s});
}

TEST(TextRecognitionTests, leavesOutWhatItsEngineIsNotSureOf)
{
    const std::pair<QByteArray, QStringList> cases[] = {
        {"57:Ne 71:Ss 40:rhe 12:ee 86:| 0:wot", {}}, // leaves
        {"95:OK", {u"OK"_s}},
        {"93:保 93:存", {u"保存"_s}},
        {"96:Invoice 97:4711 30:lcon 12:~~ 44:Frlday", {u"Invoice 4711 lcon ~~ Frlday"_s}},
        {"52:rv / 96:Invoice 97:4711 / 20:P 31:yi: 12:oo", {u"Invoice 4711"_s}},
        {"96:else 91:{ / 92:pay(); / 90:}", {u"else {"_s, u"pay();"_s, u"}"_s}},
        {"96:Pay 95:here: / 15:https://example.org/a?b=4711", {u"Pay here:"_s, u"https://example.org/a?b=4711"_s}},
    };
    for (const auto& [words, texts] : cases)
        EXPECT_EQ(textsFrom(words), texts) << words.toStdString();
}

TEST(TextRecognitionTests, prefersTheReadingWithoutLettersInWhatIsDrawn)
{
    const QByteArray bubble = "96:Where 95:is 96:the 94:tent?";
    const QByteArray withDots =
        bubble + " / 20:eeeeeeeeeaees / 11:eeeeeeeeeeeese / 0:oeeeeeeeeeeeese / 9:eeeeeeeeeeeeeesne";
    EXPECT_EQ(textsFrom(bubble, withDots), QStringList{u"Where is the tent?"_s});
    EXPECT_EQ(textsFrom(withDots, bubble), QStringList{u"Where is the tent?"_s});
}

TEST(TextRecognitionTests, makesDoWithOneReadingWhereTheOtherFails)
{
    EXPECT_EQ(textsFrom("96:Invoice 97:4711", "fail"), QStringList{u"Invoice 4711"_s});
    EXPECT_EQ(textsFrom("fail", "96:Invoice 97:4711"), QStringList{u"Invoice 4711"_s});
    for (const QByteArray other : {"fail", "20:eeaees 11:oo"}) // the text may be what wasn't found
        EXPECT_EQ(errorOf<TextRecognitionError>([&] { textsFrom(other, "fail"); }), TextRecognitionError::engineFailed);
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

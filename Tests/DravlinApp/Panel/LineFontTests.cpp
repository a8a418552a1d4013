#include "Panel/LineFont.h"

#include "Support/Testing.h"

using namespace Qt::StringLiterals;

TEST(LineFontTests, showsTheEndOfAPath)
{
    constexpr int width = 400;
    for (const qsizetype depth : {8, 80}) {
        const QString path = u"~/Documents/"_s + u"a folder/"_s.repeated(depth) + u"Formulas.txt"_s;
        for (const int lines : {1, 2}) {
            const LineFont font(QFont(), lines, Qt::ElideMiddle);
            const QList<QStaticText> shown = font.lines(path, width);
            ASSERT_EQ(shown.size(), lines);
            EXPECT_TRUE(shown.first().text().startsWith(u"~/Documents/"_s));
            EXPECT_TRUE(shown.last().text().endsWith(u"/Formulas.txt"_s)) << shown.last().text().toStdString();
            EXPECT_LE(shown.last().size().width(), width);
        }
    }
}

TEST(LineFontTests, readsBothLinesInTheSameDirection)
{
    const QString text = u"نص "_s + u"Dravlin "_s.repeated(20);
    const QList<QStaticText> shown = LineFont(QFont(), 2, Qt::ElideRight).lines(text, 100);
    ASSERT_EQ(shown.size(), 2);
    for (const QStaticText& line : shown)
        EXPECT_EQ(line.textOption().textDirection(), Qt::RightToLeft) << line.text().toStdString();
}

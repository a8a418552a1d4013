#include "Text/BoundedText.h"

#include "Support/Testing.h"

using namespace Qt::StringLiterals;

TEST(BoundedTextTests, cutsBetweenCodePoints)
{
    struct Case {
        QString text;
        qsizetype maximumBytes;
        QString bounded;
    };
    const Case cases[] = {
        {u"abc"_s, 3, u"abc"_s},
        {u"abc"_s, 2, u"ab"_s},
        {u"abc"_s, 0, u""_s},
        {u"abc"_s, -1, u""_s},
        {u"é"_s, 1, u""_s},
        {u"aé€"_s, 5, u"aé"_s},
        {u"aé€"_s, 6, u"aé€"_s},
        {u"😀😀"_s, 7, u"😀"_s},
        {u"e\u0301"_s, 2, u"e"_s},
    };
    for (const auto& [text, maximumBytes, bounded] : cases)
        EXPECT_EQ(boundedText(text, maximumBytes), bounded) << text.toStdString() << " in " << maximumBytes;
}

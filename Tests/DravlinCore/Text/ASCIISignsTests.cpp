#include "Text/ASCIISigns.h"

#include "Support/Testing.h"

using namespace Qt::StringLiterals;

TEST(ASCIISignsTests, makesASCIIOfWhatOtherKeyboardsWrite)
{
    const std::pair<QString, QString> cases[] = {
        {u"！（１２＋３）＝～"_s, u"!(12+3)=~"_s},
        {u"２０２６年　Ｑｔ　ガイド"_s, u"2026年 Qt ガイド"_s},
        {u"\uFF00\uFF5F、。・ー￥ｱ"_s, u"\uFF00\uFF5F、。・ー￥ｱ"_s}, // neighbours, and signs that have no ordinary one
        {u"۱۲٫۵ + ١٩٪ گزارش ۱۴۰۵"_s, u"12.5 + 19% گزارش 1405"_s},
        {u"१०८ ๒๕๗๐"_s, u"108 2570"_s},
        {u"Café – 12 € m² ½ 五"_s, u"Café – 12 € m² ½ 五"_s},
    };
    for (const auto& [text, ordinary] : cases)
        EXPECT_EQ(withASCIISigns(text), ordinary);
}

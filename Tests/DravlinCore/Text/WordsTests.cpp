#include "Text/Words.h"

#include "Support/Testing.h"

using namespace Qt::StringLiterals;

// Qt's idea of white space has to stay ours: stored texts are trimmed by it.
TEST(WordsTests, separatesWordsAtWhiteSpace)
{
    QString whiteSpace;
    for (char16_t unit = 0; unit < 0xFFFF; ++unit) {
        if (QChar::isSpace(unit))
            whiteSpace += QChar(unit);
    }
    EXPECT_EQ(whiteSpace,
        u"\t\n\v\f\r \u0085\u00A0\u1680\u2000\u2001\u2002\u2003\u2004\u2005\u2006\u2007\u2008\u2009\u200A\u2028\u2029\u202F\u205F\u3000"_s);
    EXPECT_EQ(words(u"\u2003 one\u00A0two\r\n\tthree "_s), QStringList({u"one"_s, u"two"_s, u"three"_s}));
    EXPECT_EQ(words(u" \n"_s), QStringList());
}

TEST(WordsTests, writesSeveralLinesAsOne)
{
    EXPECT_EQ(inOneLine(u"\none  two\r\nthree\u2028four "_s), u"one  two three four"_s);
}

#include "Base/CanonicalText.h"

#include "Base/Words.h"
#include "Support/Testing.h"

using namespace Qt::StringLiterals;

TEST(CanonicalTextTests, findsWholeCharactersInAnySpelling)
{
    struct Case {
        QString text, part;
        bool contains, startsWith;
    };
    const Case cases[] = {
        {u"lock screen"_s, u"screen"_s, true, false},
        {u"lock screen"_s, u"lock"_s, true, true},
        {u"lock"_s, u""_s, true, true},
        {u""_s, u"a"_s, false, false},
        {u"Café noir"_s, u"Cafe\u0301"_s, true, true},
        {u"Cafe\u0301 noir"_s, u"Café"_s, true, true},
        {u"Cafe\u0301 cafe"_s, u"Cafe"_s, false, false}, // an accent can't be cut off
        {u"Cafe\u0301 Cafe"_s, u"Cafe"_s, true, false}, // the second one matches
        {u"a\r\nb"_s, u"\n"_s, false, false},
        {u"a\r\nb"_s, u"a\r"_s, false, false},
        {u"👩‍👩‍👧"_s, u"👩"_s, false, false},
        {u"👨\u200D"_s.repeated(40'000), u"👨"_s, false, false}, // a long row of one character
        {u"Größe"_s, u"grö"_s, false, false},
    };
    for (const auto& [text, part, contains, startsWith] : cases) {
        EXPECT_EQ(CanonicalText::contains(text, part), contains) << text.toStdString() << " / " << part.toStdString();
        EXPECT_EQ(CanonicalText::startsWith(text, part), startsWith)
            << text.toStdString() << " / " << part.toStdString();
    }
    EXPECT_TRUE(CanonicalText::equal(u"Å"_s, u"A\u030A"_s));
    EXPECT_TRUE(CanonicalText::equal(u"\U00011131\U00011127é"_s, u"\U0001112Eé"_s)); // Chakma
    EXPECT_FALSE(CanonicalText::equal(u"Å"_s, u"A"_s));
}

TEST(CanonicalTextTests, lowerCasesAlikeInEveryLocale)
{
    const std::pair<QString, QString> cases[] = {
        {u"ÀÉ TITLE"_s, u"àé title"_s}, {u"İ"_s, u"i\u0307"_s},
        {u"H\u0331"_s, u"\u1E96"_s}, // composes only in lower case
        {u"ΟΔΟΣ"_s, u"οδοσ"_s}, // so that it is still found once more is typed behind it
    };
    for (const auto& [text, lowered] : cases)
        EXPECT_EQ(CanonicalText::lowerCased(text), lowered);
}

// Qt's idea of white space has to stay ours: stored texts are trimmed by it.
TEST(CanonicalTextTests, separatesWordsAtWhiteSpace)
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

#include "Text/CanonicalText.h"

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
        {u"सेटिंग्स"_s, u"सेट"_s, true, true}, // the next mark is still to be typed
        {u"सेटिंग्स"_s, u"िंग"_s, false, false},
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

TEST(CanonicalTextTests, ordersByCodePoint)
{
    const QString sorted[] = {u""_s, u"Item 10"_s, u"Item 2"_s, u"f"_s, u"e\u0301"_s, u"\uFF21"_s, u"\U0001F600"_s};
    for (std::size_t left = 0; left < std::size(sorted); ++left) {
        for (std::size_t right = 0; right < std::size(sorted); ++right)
            EXPECT_EQ(CanonicalText::compare(sorted[left], sorted[right]), left <=> right);
    }
    EXPECT_EQ(CanonicalText::compare(u"\u00E9"_s, u"e\u0301"_s), std::strong_ordering::equal);
}

TEST(CanonicalTextTests, takesNothingForAByteOrderMark)
{
    for (const QString& text : {u"\uFEFFab"_s, u"\uFFFEab"_s})
        EXPECT_EQ(CanonicalText::composed(text), text);
}

// Sorting all marks of such a run would take hours.
TEST(CanonicalTextTests, sortsMarksOnlyAmongTheirNeighbours)
{
    const QString above = u"\u0301"_s, below = u"\u0316"_s;
    const QString laden = u'x' + (above + below).repeated(32);
    const QString sorted = u'x' + below.repeated(32) + above.repeated(32);
    EXPECT_TRUE(CanonicalText::composed(laden.repeated(5)) == sorted.repeated(5));
    ASSERT_FALSE(CanonicalText::composed(u'x' + (above + below).repeated(1'000)).endsWith(above.repeated(1'000)));

    const std::pair<QString, qsizetype> runs[] = {
        {above + below, 2}, {u"\U0001D185\U0001D17B"_s, 4}, // of two units each
        {u"\u0F73"_s, 2}, // counts as no mark itself, but stands for two
    };
    for (const auto& [marks, normalizedSize] : runs) {
        const QString composed = CanonicalText::composed(u"zebra a"_s + marks.repeated(500'000) + u"e\u0301"_s);
        EXPECT_TRUE(composed.startsWith(u"zebra "_s) && composed.endsWith(u'é') && composed.isValidUtf16());
        EXPECT_NEAR(double(composed.size()), double(8 + normalizedSize * 500'000), 1);
    }
}

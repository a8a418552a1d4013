#include "ClipboardSearch/ClipboardSearchTerms.h"

#include "Support/Testing.h"

using namespace Qt::StringLiterals;

TEST(ClipboardSearchTermsTests, takesWordsAndSymbolsApart)
{
    struct Case {
        QString text;
        QStringList expected;
    };
    const Case cases[] = {
        {u"Café Déjà-vu CAFÉ"_s, {u"cafe"_s, u"deja"_s, u"vu"_s}},
        {u"org.example.Editor"_s, {u"editor"_s, u"example"_s, u"org"_s}},
        {u"snake_case don't"_s, {u"case"_s, u"don"_s, u"snake"_s, u"t"_s}},
        {u"!!! ... ??? $ + #"_s, {}},
        {u"Price: 5 €"_s, {u"5"_s, u"price"_s, u"€"_s}},
        {u"ＡＢＣ１２３"_s, {u"abc123"_s}},
        {u"ﾀﾞｲ ガ カ"_s, {u"カ"_s, u"ガ"_s, u"ダイ"_s}},
        {u"東京タワー"_s, {u"東京タワー"_s}},
        {u"हिन्दी ที่นี่"_s, {u"हिन्दी"_s, u"ที่นี่"_s}},
        {u"Straße İstanbul Йод ΣΑΣ"_s, {u"istanbul"_s, u"strasse"_s, u"σασ"_s, u"иод"_s}},
        {u"Iğdır IĞDIR ığdır"_s, {u"igdir"_s}},
        {u"Wykład Đường KØBENHAVN Ǿ"_s, {u"duong"_s, u"kobenhavn"_s, u"o"_s, u"wyklad"_s}},
        {u"Ægir Œuvre Það Ħal-Għaxaq"_s, {u"aegir"_s, u"ghaxaq"_s, u"hal"_s, u"oeuvre"_s, u"thad"_s}},
        {u"علي على كتاب"_s, {u"علی"_s, u"کتاب"_s}},
        {u"القاهرة ۱۴۰۵ १०८ m²"_s, {u"108"_s, u"1405"_s, u"m²"_s, u"القاهره"_s}},
        {u"新しいｉＰｈｏｎｅ買った 第３回"_s, {u"3回"_s, u"iphone買った"_s, u"新しい"_s, u"第"_s}},
        {u"👍🏽👩‍💻 *️⃣"_s, {u"*️⃣"_s, u"👍🏽"_s, u"👩‍💻"_s}},
        {QString(300, u'x'), {QString(128, u'x')}},
        {u"e\u0301"_s.repeated(300), {QString(128, u'e')}},
    };
    for (const auto& [text, expected] : cases)
        EXPECT_EQ(normalizedSearchTerms({text}), expected) << text.toStdString();
    EXPECT_EQ(normalizedSearchTerms({u"b a"_s, std::nullopt, u"b"_s}), (QStringList{u"a"_s, u"b"_s}));
}

// Whole books get copied. If each accent moved all the text behind it, this would take minutes.
TEST(ClipboardSearchTermsTests, takesLongTextsQuickly)
{
    EXPECT_EQ(normalizedSearchTerms({u"é → "_s.repeated(1'000'000)}), (QStringList{u"e"_s, u"→"_s}));
}

// The index compares whole terms on every way through it, so a huge one would slow down all that come after it.
TEST(ClipboardSearchTermsTests, makesSmallTermsOfEndlessMarks)
{
    const struct {
        QString beginning, marks, termBeginning;
    } cases[] = {
        {u"a"_s, u"\u0301\u0316"_s, u"a"_s},
        {u"ก"_s, u"\u0E48\u0E38"_s, u"ก\u0E38"_s}, // these stay in the word
        {u"€"_s, u"\u0301\u0316"_s, u"€\u0316"_s},
    };
    for (const auto& [beginning, marks, termBeginning] : cases) {
        QStringList terms = normalizedSearchTerms({u"zebra "_s + beginning + marks.repeated(500'000)});
        EXPECT_TRUE(terms.removeOne(u"zebra"_s));
        ASSERT_EQ(terms.size(), 1);
        EXPECT_TRUE(terms.first().startsWith(termBeginning));
        EXPECT_LT(terms.first().size(), 5'000);
    }
}

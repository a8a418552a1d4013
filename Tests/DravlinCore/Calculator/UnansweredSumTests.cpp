#include "Calculator/UnansweredSum.h"

#include "Support/Testing.h"

using namespace Qt::StringLiterals;

namespace {

std::optional<UnansweredSum> sumIn(
    const QString& typed, const QString& lastCopy = {}, DecimalSign decimalSign = DecimalSign::point)
{
    return UnansweredSum::of(
        typed, [&] { return lastCopy; }, decimalSign);
}

}

TEST(UnansweredSumTests, isAPriceAndWhatIsReckonedWithIt)
{
    for (const QString& typed : {u"10 / 0"_s, u"$1,234.50*2"_s, u"3 × CHF 99.90"_s, u"1’250.50*2"_s, u"50 zł+19%"_s,
             u"＄５０＊２"_s, u"$12.50 x 2"_s, u"50 € x 2"_s, u"50 € / 3"_s})
        EXPECT_TRUE(sumIn(typed)) << typed.toStdString();
    for (const QString& typed : {u"2+2"_s, u"$1,234.50"_s, u"$50-80"_s, u"6-8 pm"_s, u"24/7 support"_s,
             u"hotel 4*, 2 nights"_s, u"sales 2026 + 19%"_s, u"+33 6 12"_s, u"10.0.0.1/24"_s, u"a%20b%2019"_s})
        EXPECT_FALSE(sumIn(typed)) << typed.toStdString();

    // Once a price is pasted, each sign tells.
    struct Case {
        QString copied;
        QStringList sums;
        QStringList others;
    };
    const Case cases[] = {
        {u"$1,234.50\n"_s, {u"$1,234.50/3"_s, u"$1,234.50 - $50"_s, u"50−$1,234.50"_s, u"$1,234.50+$1,234.50"_s},
            {u"$1,234.50"_s, u"$1,234.50 - 30 days"_s, u"$1,234.50 3"_s}},
        {u"1 200\u00A0zł"_s, {u"1 200 zł-10%"_s, u"1 200\u00A0zł/12"_s}, {u"1 200 zł - VAT"_s}},
        {u"1’250"_s, {u"1’250/3"_s, u"2*(1’250-30)"_s}, {u"1’250-"_s}},
        {u"2"_s, {}, {u"(415) 555-2671"_s, u"8:00-12:30"_s}},
        {u"http://localhost:3000"_s, {}, {u"http://localhost:3000/"_s}},
        {u"Room 12"_s, {}, {u"Room 12:"_s, u"Room 12 - 3rd floor"_s}},
        {u"covid"_s, {}, {u"covid-19"_s}},
    };
    for (const auto& [copied, sums, others] : cases) {
        for (const QString& sum : sums)
            EXPECT_TRUE(sumIn(sum, copied)) << sum.toStdString();
        for (const QString& other : others)
            EXPECT_FALSE(sumIn(other, copied)) << other.toStdString();
    }
}

TEST(UnansweredSumTests, isInWhatHasItWithOtherBlanksAndSigns)
{
    const std::tuple<QString, QString, bool> cases[] = {
        {u"m8*20"_s, u"M8 × 20 screws"_s, true},
        {u"m8*20"_s, u"M8 x 20 screws"_s, true},
        {u"pine 2*4"_s, u"2×4 planks of pine"_s, true}, // in whatever order
        {u"10.000-20.000"_s, u"10.000 – 20.000 inhabitants"_s, true},
        {u"10 / 0"_s, u"10 rolls, 0 buns"_s, false},
        {u"$50*2"_s, u"2 tickets for $50"_s, false},
    };
    for (const auto& [typed, text, isIn] : cases) {
        const auto sum = sumIn(typed, {}, DecimalSign::comma);
        ASSERT_TRUE(sum) << typed.toStdString();
        EXPECT_EQ(sum->isIn(text), isIn) << typed.toStdString();
    }
}

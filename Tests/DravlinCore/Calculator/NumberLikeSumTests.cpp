#include "Calculator/NumberLikeSum.h"

#include "Calculator/LocalCalculator.h"
#include "Support/Testing.h"

using namespace Qt::StringLiterals;

namespace {

std::optional<NumberLikeSum> read(const QString& typed, DecimalSign decimalSign = DecimalSign::point)
{
    return NumberLikeSum::of(LocalCalculator::evaluate(typed, {}, decimalSign));
}

}

TEST(NumberLikeSumTests, tellsNumbersFromSums)
{
    for (const QString& sum : {u"12-5"_s, u"8-12"_s, u"3/4"_s, u"24/12"_s, u"12/4-1"_s, u"12/4/2"_s, u"+200-50"_s,
             u"1 000-500"_s, u"1e-05/2"_s, u"2026 - 12 - 24"_s})
        EXPECT_FALSE(read(sum)) << sum.toStdString();
    for (const QString& sum : {u"50-120"_s, u"900-150"_s, u"120-350"_s, u"1250/12"_s, u"75/100"_s, u"1/1024"_s,
             u"15/1250"_s, u"900-150-30"_s, u"48213-7"_s})
        EXPECT_FALSE(read(sum) && read(sum)->isNumberIn(u"about "_s + sum)) << sum.toStdString();
    for (const QString& either : {u"2026-10"_s, u"2026/118"_s, u"8841-2207"_s}) {
        EXPECT_TRUE(read(either).value().isNumberIn(u"about "_s + either)) << either.toStdString();
        EXPECT_FALSE(read(either).value().isNumberIn(either)) << either.toStdString();
    }
    for (const QString& number : {u"2026-12-24"_s, u"2026/1/5"_s, u"24/12/2026"_s, u"12-24-2026"_s, u"24/12/26"_s,
             u"05/11"_s, u"040-555-0123"_s, u"555-0123"_s, u"555-1234"_s, u"555-123-4567"_s, u"1-555-123-4567"_s,
             u"138-1234-5678"_s, u"601-234-567"_s, u"978-3-16-148410-0"_s, u"+49-40-5550"_s, u"+49 40 555-0123"_s,
             u"+49405550123"_s, u"040 555-123"_s, u"26-118"_s, u"118/2026"_s, u"12-34567"_s, u"7/44018"_s, u"E-1043"_s})
        EXPECT_TRUE(read(number).value().isNumberIn(number)) << number.toStdString();
    EXPECT_TRUE(read(u"12/24/2026"_s, DecimalSign::comma).value().isNumberIn(u"12/24/2026"_s));
    EXPECT_TRUE(read(u"５５５−１２３４"_s).value().isNumberIn(u"Call 555-1234"_s));
}

TEST(NumberLikeSumTests, findsTheNumberInTexts)
{
    const std::tuple<QString, QString, bool> cases[] = {
        {u"26-118"_s, u"RE26_118.pdf"_s, true},
        {u"26-118"_s, u"126-118"_s, false},
        {u"26-118"_s, u"26-1184"_s, false},
        {u"26-118"_s, u"about 26.118 euro"_s, false},
        {u"48213-7"_s, u"RMA 48213-7.pdf"_s, true},
        {u"2026-65"_s, u"24.12.2026 65 kg"_s, false},
        {u"e-77"_s, u"Error E-77"_s, true},
        {u"e-77"_s, u"Case-77"_s, false},
        {u"040-555-01"_s, u"Call 040 555 0123"_s, true},
        {u"4400-18"_s, u"Bill 4400-18-221.pdf"_s, false},
        {u"0221 - 4710"_s, u"0221-4710"_s, true},
        {u"+49 40 555-0177"_s, u"Call +49 40 555 0177"_s, true},
    };
    for (const auto& [typed, text, isFound] : cases)
        EXPECT_EQ(read(typed).value().isIn(text), isFound) << typed.toStdString() << " in " << text.toStdString();
}

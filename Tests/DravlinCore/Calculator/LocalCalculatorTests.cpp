#include "Calculator/LocalCalculator.h"

#include "Support/Testing.h"

using namespace Qt::StringLiterals;
using enum CalculatorError;

TEST(LocalCalculatorTests, answersArithmetic)
{
    const std::pair<QString, QString> cases[] = {
        {u"(12 + 3) * 4"_s, u"60"_s},
        {u"1 2 + 3"_s, u"15"_s},
        {u"7-2-1"_s, u"4"_s},
        {u"8/4/2*3"_s, u"3"_s},
        {u"-2^2"_s, u"4"_s},
        {u"2^3^2"_s, u"512"_s},
        {u"2^-1"_s, u"0.5"_s},
        {u"--5"_s, u"5"_s},
        {u"200*15%"_s, u"30"_s},
        {u"10%%"_s, u"0.001"_s},
        {u"250 + 19%"_s, u"297.5"_s},
        {u"250 - 10%"_s, u"225"_s},
        {u"100 + 50 + 10%"_s, u"165"_s},
        {u"(100+50) - (10+10)%"_s, u"120"_s},
        {u"2 * 50 + 10%"_s, u"110"_s},
        {u"100 - -10%"_s, u"110"_s},
        {u"100 + 10% * 2"_s, u"100.2"_s},
        {u"100 + 4^50%"_s, u"102"_s},
        {u"5% + 3%"_s, u"0.08"_s},
        {u"100 * (1 + 5%)"_s, u"105"_s},
        {u".5+1."_s, u"1.5"_s},
        {u"2E3"_s, u"2000"_s},
        {u"3e+1+1"_s, u"31"_s},
        {u"e+1"_s, u"3.718281828"_s},
        {u"2*Pi"_s, u"6.283185307"_s},
        {u"0.1+0.2"_s, u"0.3"_s},
        {u"1/3"_s, u"0.3333333333"_s},
        {u"2.00000000001"_s, u"2"_s},
        {u"-0"_s, u"0"_s},
        {u"2^62"_s, u"4611686018427387904"_s},
        {u"10^20"_s, u"1e+20"_s},
        {u"2+2="_s, u"4"_s},
        {u"10 / 4 ="_s, u"2.5"_s},
    };
    for (const auto& [question, value] : cases)
        EXPECT_EQ(LocalCalculator::evaluate(question, {}).value, value) << question.toStdString();

    const CalculationResult result = {u"2 + 2"_s, u"4"_s, u"Local calculation"_s};
    EXPECT_EQ(LocalCalculator::evaluate(u" \t2 + 2\n"_s, {}), result);
}

// As the input methods and layouts of Debian write these keys.
TEST(LocalCalculatorTests, readsTheSignsOfOtherKeyboards)
{
    const std::pair<QString, QString> cases[] = {
        {u"（１２＋３）＊４"_s, u"60"_s},
        {u"（12+3）*4"_s, u"60"_s},
        {u"１２−３・２"_s, u"10.5"_s},
        {u"１２ー３／２"_s, u"10.5"_s},
        {u"２．５＋１。５"_s, u"4"_s},
        {u"５０％　＝"_s, u"0.5"_s},
        {u"１０　ｋｍ　to　ｍ"_s, u"10000 m"_s},
        {u"۲۵۰+۱۹٪"_s, u"297.5"_s},
        {u"۲٫۵ km to m"_s, u"2500 m"_s},
    };
    for (const auto& [question, value] : cases) {
        EXPECT_TRUE(LocalCalculator::looksLikeCalculation(question)) << question.toStdString();
        EXPECT_EQ(LocalCalculator::evaluate(question, {}).value, value) << question.toStdString();
    }
    EXPECT_EQ(LocalCalculator::evaluate(u"１＋２＝"_s, {}).title, u"１＋２"_s);
}

TEST(LocalCalculatorTests, reckonsWithADecimalComma)
{
    const Date now = *ISO8601::date(u"2026-01-01T18:30:05Z");
    const std::pair<QString, QString> cases[] = {
        {u"2,5*1,19"_s, u"2,975"_s},
        {u"2.5*1.19"_s, u"2,975"_s},
        {u"1.250*1,19"_s, u"1487,5"_s},
        {u"1234.567*2"_s, u"2469,134"_s},
        {u"1.250,00*2"_s, u"2500"_s},
        {u"1.234.567,5 + 0,25"_s, u"1234567,75"_s},
        {u"1.000 - 1,5"_s, u"998,5"_s},
        {u"0.125*2,5"_s, u"0,3125"_s},
        {u"1 234,5 + 1"_s, u"1235,5"_s},
        {u"1\u202F234,5 + 12\u00A0450"_s, u"13684,5"_s},
        {u"119,00 - 19%"_s, u"96,39"_s},
        {u"10^20*1,2"_s, u"1,2e+20"_s},
        {u"12.500,5 m to km"_s, u"12,5005 km"_s},
        {u"1 000,5 m to km."_s, u"1,0005 km."_s},
        {u"36,6 c to f"_s, u"97,88 °F"_s},
        {u"now + 1,5 h"_s, u"2026-01-01T20:00:05Z"_s},
        {u"time in Europe/Berlin"_s, u"2026-01-01 19:30:05 CET"_s},
    };
    for (const auto& [question, value] : cases) {
        EXPECT_TRUE(LocalCalculator::looksLikeCalculation(question, DecimalSign::comma)) << question.toStdString();
        EXPECT_EQ(LocalCalculator::evaluate(question, now, DecimalSign::comma).value, value) << question.toStdString();
    }
    for (const QString& question :
        {u"1,234,567*2"_s, u"1,234.567*2"_s, u"1,2,3-5"_s, u"24.12.-31.12."_s, u"192.168.100.200/24"_s}) {
        EXPECT_THROW(LocalCalculator::evaluate(question, now, DecimalSign::comma), Error<CalculatorError>)
            << question.toStdString();
        EXPECT_FALSE(LocalCalculator::isSumWithoutAnswer(question, DecimalSign::comma)) << question.toStdString();
    }
    // Without a comma, 1.250 may be either.
    for (const QString& question : {u"1.250+19%"_s, u"2.125 * 2"_s, u"１．２５０＊２"_s, u"1 234,5 / 0"_s})
        EXPECT_TRUE(LocalCalculator::isSumWithoutAnswer(question, DecimalSign::comma)) << question.toStdString();
    EXPECT_FALSE(LocalCalculator::isSumWithoutAnswer(u"1,5 * 2"_s, DecimalSign::comma));
}

TEST(LocalCalculatorTests, refusesWhatItCannotRead)
{
    const std::pair<QString, CalculatorError> cases[] = {
        {u" \n"_s, emptyExpression},
        {u"1/0"_s, divisionByZero},
        {u"0/-0"_s, divisionByZero},
        {u"1/(2-2)"_s, divisionByZero},
        {u"(1+2"_s, invalidExpression},
        {u"1+2)"_s, invalidExpression},
        {u"()"_s, invalidExpression},
        {u"2+"_s, invalidExpression},
        {u"2=2"_s, invalidExpression},
        {u"="_s, emptyExpression},
        {u"2 + two"_s, invalidExpression},
        {u"2pi"_s, invalidExpression},
        {u"2(3)"_s, invalidExpression},
        {u"2e"_s, invalidExpression},
        {u"1.2.3"_s, invalidExpression},
        {u"1,5"_s, invalidExpression},
        {u"2\t+3"_s, invalidExpression},
        {u"½+1"_s, invalidExpression},
        {u"0^-1"_s, invalidExpression},
        {u"(-8)^(1/3)"_s, invalidExpression},
        {u"1e308*10"_s, invalidExpression},
        {u"1e400"_s, invalidExpression},
        {QString(512, u'('), invalidExpression},
        {QString(512, u'-'), invalidExpression},
        {u"1+"_s.repeated(256) + u'1', expressionTooLong},
    };
    for (const auto& [question, error] : cases)
        EXPECT_EQ(errorOf<CalculatorError>([&] { LocalCalculator::evaluate(question, {}); }), error)
            << question.toStdString();
}

TEST(LocalCalculatorTests, tellsCalculationsFromOtherQueries)
{
    for (const QString& query : {u"2+2"_s, u"2+2 ="_s, u" -5 "_s, u"50%"_s, u"2 * PI"_s, u"10 km TO mi"_s,
             u"-40 f to c"_s, u".5 km to mi"_s, u"½ mi to km"_s, u"Time in Narnia"_s, u"now - x"_s})
        EXPECT_TRUE(LocalCalculator::looksLikeCalculation(query)) << query.toStdString();
    for (const QString& query : {u""_s, u"pi"_s, u"(3)"_s, u"1e5"_s, u"2 × 3"_s, u"1,000+1"_s, u"how to cook"_s,
             u"+5 km to mi"_s, u"time in"_s, u"now"_s, u"c++"_s, u"+33 6 12"_s})
        EXPECT_FALSE(LocalCalculator::looksLikeCalculation(query)) << query.toStdString();

    for (const QString& query : {u"10 / 0"_s, u"1,5 * 2"_s, u"1 234,56 + 10"_s, u"1,000+1="_s, u"2+"_s})
        EXPECT_TRUE(LocalCalculator::isSumWithoutAnswer(query)) << query.toStdString();
    for (const QString& query : {u""_s, u"2+2="_s, u"1,5"_s, u"2 tickets to, say, Rome"_s, u"a-1"_s,
             u"(555) 010-4477"_s, u"555 010-"_s, u"5.10.0-28"_s, u"28.12.-30.12."_s, u"10.0.0.1/"_s})
        EXPECT_FALSE(LocalCalculator::isSumWithoutAnswer(query)) << query.toStdString();
}

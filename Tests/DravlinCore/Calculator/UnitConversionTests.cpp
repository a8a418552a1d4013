#include "Calculator/LocalCalculator.h"

#include "Support/Testing.h"

using namespace Qt::StringLiterals;
using enum CalculatorError;

TEST(UnitConversionTests, convertsWithinAKind)
{
    const CalculationResult cases[] = {
        {u"10 km to mi"_s, u"6.213711922 mi"_s, u"Length conversion"_s},
        {u"10  KM TO Miles"_s, u"6.213711922 Miles"_s, u"Length conversion"_s},
        {u"5 km. to mi."_s, u"3.106855961 mi."_s, u"Length conversion"_s},
        {u"6 feet to in"_s, u"72 in"_s, u"Length conversion"_s},
        {u"1 lb to g"_s, u"453.59237 g"_s, u"Mass conversion"_s},
        {u"+90 min to h"_s, u"1.5 h"_s, u"Time conversion"_s},
        {u"1 gb to mib"_s, u"953.6743164 mib"_s, u"Data conversion"_s},
        {u"100 c to f"_s, u"212 °F"_s, u"Temperature conversion"_s},
        {u"-40 f to Celsius"_s, u"-40 °C"_s, u"Temperature conversion"_s},
        {u"0 celsius to kelvin"_s, u"273.15 °K"_s, u"Temperature conversion"_s},
        {u"inf km to mi"_s, u"inf mi"_s, u"Length conversion"_s},
    };
    for (const CalculationResult& result : cases)
        EXPECT_EQ(LocalCalculator::evaluate(result.title, {}), result) << result.title.toStdString();
}

TEST(UnitConversionTests, refusesOtherUnits)
{
    const std::pair<QString, CalculatorError> cases[] = {
        {u"5 km to kg"_s, unsupportedConversion},
        {u"5 c to km"_s, unsupportedConversion},
        {u"5 apples to pears"_s, unsupportedConversion},
        {u"five km to mi"_s, invalidExpression},
        {u"1,5 km to mi"_s, invalidExpression},
        {u"5 km into mi"_s, invalidExpression},
        {u"5 km to"_s, invalidExpression},
    };
    for (const auto& [question, error] : cases)
        EXPECT_EQ(errorOf<CalculatorError>([&] { LocalCalculator::evaluate(question, {}); }), error)
            << question.toStdString();
}

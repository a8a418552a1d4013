#include "Calculator/LocalCalculator.h"

#include "Calculator/CalculatorArithmetic.h"
#include "Calculator/CalculatorNumbers.h"
#include "Calculator/DateTimeQuestion.h"
#include "Calculator/UnitConversion.h"
#include "Text/CanonicalText.h"
#include "Text/Characters.h"

#include <algorithm>

using namespace Qt::StringLiterals;

CalculationResult LocalCalculator::evaluate(const QString& query, Date now)
{
    constexpr qsizetype maximumLength = 512;
    const QString question = query.trimmed();
    if (question.isEmpty())
        throw Error(CalculatorError::emptyExpression);
    if (Characters::count(question) > maximumLength)
        throw Error(CalculatorError::expressionTooLong);

    if (const auto answer = dateTimeResult(question, now))
        return *answer;
    if (const auto answer = conversionResult(question))
        return *answer;
    return {question, formatNumber(arithmeticValue(question)), u"Local calculation"_s};
}

bool LocalCalculator::looksLikeCalculation(const QString& query)
{
    const QString question = CanonicalText::lowerCased(query.trimmed());
    if (isDateTimeQuestion(question))
        return true;
    if (CanonicalText::contains(question, u" to "_s))
        return question.startsWith(u'.') || question.startsWith(u'-') || startsWithNumeral(question);

    constexpr auto operators = "+-*/%^"_L1;
    constexpr auto others = "0123456789.() epi"_L1;
    const auto isOperator = [=](QChar character) { return operators.contains(character); };
    return std::any_of(question.begin(), question.end(), isOperator)
        && std::all_of(question.begin(), question.end(),
            [=](QChar character) { return isOperator(character) || others.contains(character); });
}

#include "Calculator/LocalCalculator.h"

#include "Calculator/CalculatorArithmetic.h"
#include "Calculator/CalculatorNumbers.h"
#include "Calculator/DateTimeQuestion.h"
#include "Calculator/PlainSigns.h"
#include "Calculator/UnitConversion.h"
#include "Text/ASCIISigns.h"
#include "Text/CanonicalText.h"
#include "Text/Characters.h"

#include <QRegularExpression>

#include <algorithm>

using namespace Qt::StringLiterals;

namespace {

// People end a sum as on a desk calculator: "2 + 2 =".
QString questionIn(const QString& query)
{
    const QString question = query.trimmed();
    return question.endsWith(u'=') || question.endsWith(u'＝') ? question.chopped(1).trimmed() : question;
}

bool isSum(const QString& lowerCasedQuestion)
{
    constexpr auto operators = "+-*/%^"_L1;
    constexpr auto others = "0123456789.() epi"_L1;
    const auto isOperator = [=](QChar character) { return operators.contains(character); };
    return std::ranges::any_of(lowerCasedQuestion, isOperator)
        && std::ranges::all_of(
            lowerCasedQuestion, [=](QChar character) { return isOperator(character) || others.contains(character); });
}

// With a decimal comma, 1.250 may be either. Only a comma tells that it is a thousand and more, as in "1.250*1,19".
bool isAmbiguous(const QString& question, DecimalSign decimalSign)
{
    static const QRegularExpression thousands(uR"((?<![\d.])[1-9]\d{0,2}\.\d{3}(?![\d.]))"_s);
    return decimalSign == DecimalSign::comma && !question.contains(u',') && question.contains(thousands);
}

CalculationResult answerTo(const QString& question, Date now, DecimalSign decimalSign)
{
    if (const auto answer = dateTimeResult(question, now))
        return *answer;
    if (const auto answer = conversionResult(question, decimalSign))
        return *answer;
    return {question, formatNumber(arithmeticValue(question), decimalSign), u"Local calculation"_s};
}

}

CalculationResult LocalCalculator::evaluate(const QString& query, Date now, DecimalSign decimalSign)
{
    constexpr qsizetype maximumLength = 512;
    const QString question = questionIn(query);
    if (question.isEmpty())
        throw Error(CalculatorError::emptyExpression);
    if (Characters::count(question) > maximumLength)
        throw Error(CalculatorError::expressionTooLong);
    if (isAmbiguous(withASCIISigns(question), decimalSign))
        throw Error(CalculatorError::invalidExpression);

    CalculationResult result = answerTo(withPlainSigns(question, decimalSign), now, decimalSign);
    result.title = question;
    return result;
}

bool LocalCalculator::hasAnswer(const QString& query, Date now, DecimalSign decimalSign)
{
    try {
        evaluate(query, now, decimalSign);
        return true;
    } catch (const Error<CalculatorError>&) {
        return false;
    }
}

bool LocalCalculator::looksLikeCalculation(const QString& query, DecimalSign decimalSign)
{
    const QString question = CanonicalText::lowerCased(withPlainSigns(questionIn(query), decimalSign));
    if (isDateTimeQuestion(question))
        return true;
    if (CanonicalText::contains(question, u" to "_s))
        return question.startsWith(u'.') || question.startsWith(u'-') || startsWithNumeral(question);
    static const QRegularExpression telephone(uR"(^\+[\d ]+$)"_s); // or the beginning of one, such as +33 6
    return isSum(question) && !question.contains(telephone);
}

bool LocalCalculator::isSumWithoutAnswer(const QString& query, DecimalSign decimalSign)
{
    // Two numbers side by side, or two points in one, as in telephone numbers, versions, dates and network addresses.
    // But "1 234,56" is a single one.
    static const QRegularExpression noSum(uR"(\d\s+(?!(\d{3} )*\d{3},\d)[\d(]|\)\s*\d|\.\d*\.)"_s);
    const QString question = withPlainSigns(questionIn(query), decimalSign);
    return !question.contains(noSum) && isSum(CanonicalText::lowerCased(question).replace(u',', u'.'))
        && !hasAnswer(query, {}, decimalSign);
}

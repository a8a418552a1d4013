#include "Queries/LauncherSources.h"

#include "Calculator/LocalCalculator.h"
#include "Launcher/LauncherSearch.h"
#include "Launcher/SourceAnswer.h"
#include "Text/ASCIISigns.h"

#include <QRegularExpression>

using namespace Qt::StringLiterals;

namespace {

// Only to see whether it is a question but for them.
QString withoutCommas(const QString& question)
{
    static const QRegularExpression commaInNumber(u",(?=\\d)"_s);
    return withASCIISigns(question).remove(commaInNumber);
}

// "10km to mi" has none.
QString withBlankBeforeUnit(QString question)
{
    static const QRegularExpression numberBeforeUnit(uR"(^([\d.,-]+)(?=\p{L}))"_s);
    return question.replace(numberBeforeUnit, u"\\1 "_s);
}

// Nor has "10 km in mi". But the first "in" of "5 in in cm" is a unit.
QString withTo(QString question)
{
    static const QRegularExpression in(uR"(^([\d.-].*) in (?=\S+$))"_s, QRegularExpression::CaseInsensitiveOption);
    return question.replace(in, u"\\1 to "_s);
}

std::optional<QString> whyUnanswered(const QString& question, CalculatorError error, Date now, DecimalSign decimalSign)
{
    if (error == CalculatorError::divisionByZero)
        return u"Nothing can be divided by zero"_s;
    if (error == CalculatorError::invalidTimeZone)
        return u"Name the time zone as in “time in Asia/Tokyo”"_s;
    const QString spaced = withBlankBeforeUnit(question);
    const QString corrected = withTo(spaced);
    if (LocalCalculator::hasAnswer(corrected, now, decimalSign))
        return (corrected == spaced ? u"Leave a blank before the unit: "_s : u"Write “to” between the units: "_s)
            + corrected;
    if (!LocalCalculator::hasAnswer(withTo(withBlankBeforeUnit(withoutCommas(question))), now))
        return std::nullopt; // no question after all, or not all of it yet
    return decimalSign == DecimalSign::comma ? u"Write numbers as 1,5 or 1000"_s
                                             : u"Write numbers without a comma: 1.5 or 1000"_s;
}

}

SourceQuery calculatorQuery(const LauncherSearch& search, const LauncherServices&)
{
    const LauncherQueryRoute& route = search.route;
    const bool isAsked = route.scope == LauncherQueryScope::calculator
        || (route.scope == LauncherQueryScope::all
            && LocalCalculator::looksLikeCalculation(withTo(withoutCommas(route.searchText)), search.decimalSign));
    if (!isAsked || search.isBrowsing())
        return {};
    return [question = route.searchText, now = search.now, decimalSign = search.decimalSign](
               std::stop_token) -> SourceAnswer {
        constexpr int score = 1460; // which has no text that could fit better or worse
        try {
            return {{{LocalCalculator::evaluate(question, now, decimalSign), score}}};
        } catch (const Error<CalculatorError>& error) {
            return {.notice = whyUnanswered(question, error.kind, now, decimalSign)};
        }
    };
}

#include "Queries/LauncherSources.h"

#include "Calculator/LocalCalculator.h"
#include "Launcher/LauncherSearch.h"
#include "Launcher/SourceAnswer.h"

#include <QRegularExpression>

#include <algorithm>

using namespace Qt::StringLiterals;

namespace {

// Only to see whether it is a question but for them.
QString withoutCommas(QString question)
{
    static const QRegularExpression commaInNumber(u",(?=\\d)"_s);
    return question.remove(commaInNumber);
}

// Dates, telephone numbers and the like are sums, too. But who types one looks for it.
bool isRatherLookedFor(const CalculationResult& sum)
{
    static const QRegularExpression chain(uR"(^\d+([-/])\d+(\1\d+)+$)"_s);
    static const QRegularExpression forms[] = {
        QRegularExpression(uR"((^|\d[-/])0\d)"_s), // 05/11, 555-0123, 040 555-123
        QRegularExpression(uR"(^(19|20)\d\d([-/])(0?\d|1[0-2])\2\d\d?$)"_s), // 2026-12-24
        QRegularExpression(uR"(^\+\d([-/ ]?\d){7,}$)"_s), // +49 40 5551234
    };
    // Hardly a sum, since it gives a fraction or less than nothing: 24/12/2026, 555-123-4567, 978-3-16-148410-0
    const double value = sum.value.toDouble();
    return (value < 1 && value != 0 && sum.title.contains(chain))
        || std::ranges::any_of(forms, [&](const QRegularExpression& form) { return sum.title.contains(form); });
}

// "10km to mi" has none.
QString withBlankBeforeUnit(QString question)
{
    static const QRegularExpression numberBeforeUnit(uR"(^([\d.-]+)(?=\p{L}))"_s);
    return question.replace(numberBeforeUnit, u"\\1 "_s);
}

// Nor has "10 km in mi". But the first "in" of "5 in in cm" is a unit.
QString withTo(QString question)
{
    static const QRegularExpression in(uR"(^([\d.-].*) in (?=\S+$))"_s, QRegularExpression::CaseInsensitiveOption);
    return question.replace(in, u"\\1 to "_s);
}

bool hasAnswer(const QString& question, Date now)
{
    try {
        LocalCalculator::evaluate(question, now);
        return true;
    } catch (const Error<CalculatorError>&) {
        return false;
    }
}

std::optional<QString> whyUnanswered(const QString& question, CalculatorError error, Date now)
{
    if (error == CalculatorError::divisionByZero)
        return u"Nothing can be divided by zero"_s;
    if (error == CalculatorError::invalidTimeZone)
        return u"Name the time zone as in “time in Asia/Tokyo”"_s;
    const QString plain = withoutCommas(question);
    const QString spaced = withBlankBeforeUnit(plain);
    const QString corrected = withTo(spaced);
    if (!hasAnswer(corrected, now))
        return std::nullopt; // no question after all, or not all of it yet
    if (plain != question)
        return u"Write numbers without a comma: 1.5 or 1000"_s;
    if (corrected != spaced)
        return u"Write “to” between the units: "_s + corrected;
    return u"Leave a blank before the unit: "_s + corrected;
}

}

SourceQuery calculatorQuery(const LauncherSearch& search, const LauncherServices&)
{
    const LauncherQueryRoute& route = search.route;
    const bool isAsked = route.scope == LauncherQueryScope::calculator
        || (route.scope == LauncherQueryScope::all
            && LocalCalculator::looksLikeCalculation(withTo(withoutCommas(route.searchText))));
    if (!isAsked || search.isBrowsing())
        return {};
    const bool isAmongOthers = route.scope == LauncherQueryScope::all;
    return [question = route.searchText, now = search.now, isAmongOthers](std::stop_token) -> SourceAnswer {
        constexpr int scoreOfAnswer = 1460; // which has no text that could fit better or worse
        constexpr int belowWhatHasTheText = 700;
        try {
            const CalculationResult answer = LocalCalculator::evaluate(question, now);
            return {{{answer, isAmongOthers && isRatherLookedFor(answer) ? belowWhatHasTheText : scoreOfAnswer}}};
        } catch (const Error<CalculatorError>& error) {
            return {.notice = whyUnanswered(question, error.kind, now)};
        }
    };
}

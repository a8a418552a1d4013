#include "Calculator/DateTimeQuestion.h"

#include "Base/Numbers.h"
#include "Calculator/TimeZoneNames.h"
#include "Calculator/UnitConversion.h"
#include "Text/CanonicalText.h"

#include <QDateTime>
#include <QTimeZone>

#include <algorithm>

using namespace Qt::StringLiterals;

namespace {

struct Answer {
    QString value;
    QString detail;
};

Answer momentIn(const QString& zoneText, Date now, const QString& format)
{
    const auto zone = resolvedTimeZone(zoneText.trimmed());
    if (!zone)
        throw Error(CalculatorError::invalidTimeZone);
    const QDateTime moment = QDateTime::fromMSecsSinceEpoch(millisecondsFromDate(now), *zone);
    return {moment.toString(format) + u' ' + zone->abbreviation(moment), QString::fromLatin1(zone->id())};
}

Answer timeIn(const QString& zone, Date now) { return momentIn(zone, now, u"yyyy-MM-dd HH:mm:ss"_s); }
Answer dateIn(const QString& zone, Date now) { return momentIn(zone, now, u"yyyy-MM-dd dddd"_s); }

// The seconds that "2 hours" stands for.
double duration(const QString& text)
{
    const QStringList pieces = text.trimmed().split(u' ', Qt::SkipEmptyParts);
    if (pieces.size() == 2) {
        const auto amount = Numbers::parseTyped(pieces[0].toUtf8());
        const auto unit = normalizeUnit(pieces[1]);
        if (amount && unit && unit->kind == UnitKind::time)
            return *amount * unit->size;
    }
    throw Error(CalculatorError::invalidExpression);
}

Answer moved(Date now, double seconds)
{
    const auto text = ISO8601::textOfSeconds(secondsFromDate(now) + seconds);
    if (!text)
        throw Error(CalculatorError::invalidExpression);
    return {*text, u"Date/time arithmetic"_s};
}

Answer later(const QString& text, Date now) { return moved(now, duration(text)); }
Answer earlier(const QString& text, Date now) { return moved(now, -duration(text)); }

struct Form {
    QString start;
    Answer (*answer)(const QString& rest, Date now);
};

const Form* formOf(const QString& question)
{
    static const Form forms[] = {
        {u"time in "_s, timeIn}, {u"date in "_s, dateIn}, {u"now + "_s, later}, {u"now - "_s, earlier}};
    const QString lowered = CanonicalText::lowerCased(question);
    const auto form = std::find_if(std::begin(forms), std::end(forms),
        [&lowered](const Form& candidate) { return CanonicalText::startsWith(lowered, candidate.start); });
    return form == std::end(forms) ? nullptr : form;
}

}

bool isDateTimeQuestion(const QString& question) { return formOf(question); }

std::optional<CalculationResult> dateTimeResult(const QString& question, Date now)
{
    const Form* form = formOf(question);
    if (!form)
        return std::nullopt;
    const auto [value, detail] = form->answer(question.sliced(form->start.size()), now);
    return CalculationResult{question, value, detail};
}

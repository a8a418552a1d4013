#include "Rows/RelativeDate.h"

#include <QDateTime>

#include <unicode/reldatefmt.h>

namespace {

struct Distance {
    qint64 count;
    URelativeDateTimeUnit unit;
};

// In the largest unit that fits. Hours count up to a whole day; from then on the calendar's days do.
Distance distance(Date date, Date now)
{
    const auto seconds = std::chrono::duration_cast<std::chrono::seconds>(date - now).count();
    const qint64 size = std::abs(seconds);
    if (size < 60)
        return {seconds, UDAT_REL_UNIT_SECOND};
    if (size < 3'600)
        return {seconds / 60, UDAT_REL_UNIT_MINUTE};
    if (size < 86'400)
        return {seconds / 3'600, UDAT_REL_UNIT_HOUR};

    const auto day = [](Date moment) {
        return QDateTime::fromSecsSinceEpoch(
            std::chrono::floor<std::chrono::seconds>(moment.time_since_epoch()).count())
            .date();
    };
    const qint64 days = day(now).daysTo(day(date));
    if (std::abs(days) < 7)
        return {days, UDAT_REL_UNIT_DAY};
    if (std::abs(days) < 30)
        return {days / 7, UDAT_REL_UNIT_WEEK};
    if (std::abs(days) < 365)
        return {days / 30, UDAT_REL_UNIT_MONTH};
    return {days / 365, UDAT_REL_UNIT_YEAR};
}

}

QString relativeDate(Date date, Date now)
{
    UErrorCode status = U_ZERO_ERROR;
    static const icu::RelativeDateTimeFormatter formatter(status);
    const auto [count, unit] = distance(date, now);
    icu::UnicodeString text;
    if (unit == UDAT_REL_UNIT_DAY || unit == UDAT_REL_UNIT_SECOND)
        formatter.format(double(count), unit, text, status); // "yesterday", "now"
    else // 13 days ago was hardly last week
        formatter.formatNumeric(double(count), unit, text, status);
    return U_SUCCESS(status) ? QStringView(text.getBuffer(), text.length()).toString() : QString();
}

#include "Base/Date.h"

#include "Base/Error.h"

#include <algorithm>
#include <cmath>

using namespace std::chrono;

namespace {

bool hasFourDigitYear(Date date) { return date >= sys_days(year(0) / 1 / 1) && date < sys_days(year(10'000) / 1 / 1); }

}

std::optional<Date> dateFromSeconds(double seconds)
{
    const double microseconds = std::round(seconds * Date::period::den);
    constexpr double beyond = 0x1p63;
    if (!(microseconds >= -beyond && microseconds < beyond))
        return std::nullopt;
    return Date(Date::duration(qint64(microseconds)));
}

double secondsFromDate(Date date) { return duration<double>(date.time_since_epoch()).count(); }

qint64 millisecondsFromDate(Date date) { return floor<milliseconds>(date.time_since_epoch()).count(); }

QString ISO8601::text(Date date)
{
    if (!hasFourDigitYear(date))
        throw Error(DateError::outOfRange, {secondsFromDate(date)});
    const auto day = floor<days>(date);
    const year_month_day calendar(day);
    const hh_mm_ss time(floor<seconds>(date - day));
    return QString::asprintf("%04d-%02u-%02uT%02d:%02d:%02dZ", int(calendar.year()), unsigned(calendar.month()),
        unsigned(calendar.day()), int(time.hours().count()), int(time.minutes().count()), int(time.seconds().count()));
}

std::optional<QString> ISO8601::textOfSeconds(double seconds)
{
    const auto date = dateFromSeconds(seconds);
    return date && hasFourDigitYear(*date) ? std::optional(text(*date)) : std::nullopt;
}

std::optional<Date> ISO8601::date(QStringView text)
{
    // Without a regular expression: the start reads two dates for each record of the user's.
    constexpr QStringView form = u"0000-00-00T00:00:00Z";
    const auto fits = [](QChar unit, QChar pattern) {
        return pattern == u'0' ? unit >= u'0' && unit <= u'9' : unit == pattern;
    };
    if (!std::ranges::equal(text, form, fits))
        return std::nullopt;
    const auto pairAt = [text](int place) { return 10 * text[place].digitValue() + text[place + 1].digitValue(); };
    const year_month_day day = year(100 * pairAt(0) + pairAt(2)) / pairAt(5) / pairAt(8);
    const int hour = pairAt(11), minute = pairAt(14), second = pairAt(17);
    if (!day.ok() || hour > 23 || minute > 59 || second > 59)
        return std::nullopt;
    return sys_days(day) + hours(hour) + minutes(minute) + seconds(second);
}

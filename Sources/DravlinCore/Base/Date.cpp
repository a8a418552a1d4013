#include "Base/Date.h"

#include "Base/Error.h"

#include <QRegularExpression>

#include <cmath>

using namespace Qt::StringLiterals;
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
    static const QRegularExpression form(uR"(^([0-9]{4})-([0-9]{2})-([0-9]{2})T([0-9]{2}):([0-9]{2}):([0-9]{2})Z\z)"_s);
    const auto match = form.match(text);
    const auto number = [&match](int group) { return match.capturedView(group).toInt(); };
    const year_month_day day(year(number(1)), month(unsigned(number(2))), std::chrono::day(unsigned(number(3))));
    if (!match.hasMatch() || !day.ok() || number(4) > 23 || number(5) > 59 || number(6) > 59)
        return std::nullopt;
    return sys_days(day) + hours(number(4)) + minutes(number(5)) + seconds(number(6));
}

#include "Workspace/CalendarDateText.h"

#include <QDateTime>

#include <unicode/datefmt.h>

#include <memory>

QString calendarDateText(Date moment, CalendarDateParts parts, const QLocale& locale)
{
    using icu::DateFormat;
    constexpr std::pair<DateFormat::EStyle, DateFormat::EStyle> styles[] = {{DateFormat::kMedium, DateFormat::kNone},
        {DateFormat::kNone, DateFormat::kShort}, {DateFormat::kNone, DateFormat::kMedium},
        {DateFormat::kMedium, DateFormat::kShort}};
    const auto [dateStyle, timeStyle] = styles[std::size_t(parts)];
    const std::unique_ptr<DateFormat> format(
        DateFormat::createDateTimeInstance(dateStyle, timeStyle, icu::Locale(locale.bcp47Name().toUtf8())));

    // ICU finds the system's time zone by rules of its own, so it gets the local time as if that were UTC.
    const qint64 sinceEpoch = millisecondsFromDate(moment);
    const qint64 offset = 1000 * qint64(QDateTime::fromMSecsSinceEpoch(sinceEpoch).offsetFromUtc());
    format->setTimeZone(*icu::TimeZone::getGMT());
    icu::UnicodeString text;
    format->format(UDate(sinceEpoch + offset), text);
    return QString::fromUtf16(text.getBuffer(), text.length());
}

QLocale localeOfDates()
{
    // Qt goes by them, too, but doesn't name what it has found.
    for (const char* const variable : {"LC_ALL", "LC_TIME"}) {
        const QString chosen = qEnvironmentVariable(variable);
        if (!chosen.isEmpty())
            return QLocale(chosen) == QLocale::c() ? QLocale() : QLocale(chosen);
    }
    return {};
}

#pragma once

#include "Base/Date.h"

#include <QLocale>

enum class CalendarDateParts { date, time, timeWithSeconds, dateAndTime };

// A moment in the system's time zone as people write it in their language: "Jan 31, 2025, 9:30 AM".
QString calendarDateText(Date moment, CalendarDateParts parts, const QLocale& locale);

// The user's. Many have the dates of their own country beside English texts.
QLocale localeOfDates();

#pragma once

#include <QString>

#include <chrono>
#include <optional>

// A moment, the same in every time zone.
using Date = std::chrono::sys_time<std::chrono::microseconds>;

inline Date currentDate() { return std::chrono::time_point_cast<Date::duration>(std::chrono::system_clock::now()); }

// Seconds since 1970-01-01 00:00 UTC, as the clipboard database and typed timestamps count them. Nothing for what no
// Date can hold, infinity and not-a-number included.
std::optional<Date> dateFromSeconds(double seconds);
double secondsFromDate(Date date);

// Whole milliseconds since then, as Qt and ICU count them.
qint64 millisecondsFromDate(Date date);

enum class DateError { outOfRange };

// Dates as the documents hold them: "2025-01-31T09:30:00Z". UTC, whole seconds, cut and not rounded.
namespace ISO8601 {

// Throws outOfRange outside the years 0 to 9999, which no reader would take back.
QString text(Date date);

// The same for seconds since 1970 that somebody typed or worked out, however far off; nothing where text() would throw.
std::optional<QString> textOfSeconds(double seconds);

// Takes exactly the form that text() writes.
std::optional<Date> date(QStringView text);

}

#pragma once

#include "Json/JsonCoding.h"

#include <QList>
#include <QLocale>

#include <optional>

// One upcoming event, with what its owner wrote already cut to size.
struct CalendarEventSummary {
    QString id;
    QString title;
    Date startDate;
    Date endDate;
    bool isAllDay = false;
    QString calendarTitle;
    std::optional<QString> location;

    bool operator==(const CalendarEventSummary&) const = default;

    static constexpr auto jsonFields()
    {
        using Event = CalendarEventSummary;
        return std::tuple(Json::Field("id", &Event::id), Json::Field("title", &Event::title),
            Json::Field("startDate", &Event::startDate), Json::Field("endDate", &Event::endDate),
            Json::Field("isAllDay", &Event::isAllDay), Json::Field("calendarTitle", &Event::calendarTitle),
            Json::Field("location", &Event::location));
    }
};

// How far Dravlin looks into the calendars, and what it shows of them. Others may have written the events, so every
// text has a limit.
namespace CalendarIntegrationPolicy {

inline constexpr int defaultLookAheadDays = 7;
inline constexpr int maximumLookAheadDays = 30;
inline constexpr int maximumEvents = 256;
inline constexpr int maximumQueryBytes = 4096;
inline constexpr int maximumMetadataTextBytes = 8192;

int clampedLookAheadDays(int days);

// Trimmed and cut; nothing for what is blank.
std::optional<QString> boundedMetadata(const std::optional<QString>& text);

// The events that contain the query, first come first. An empty query finds all.
QList<CalendarEventSummary> filter(const QList<CalendarEventSummary>& events, const QString& query, int limit);

// When it is, in a line: "9 Mar 2027, 18:00 – 19:00". The end names its day where the event is longer than one.
QString timeText(const CalendarEventSummary& event, const QLocale& locale);

// The event in a few lines, for pasting.
QString clipboardText(const CalendarEventSummary& event, const QLocale& locale);

}

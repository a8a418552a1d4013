#include "Workspace/CalendarIntegrationPolicy.h"

#include "Ranking/QueryNormalizer.h"
#include "Text/BoundedText.h"
#include "Text/CanonicalText.h"
#include "Text/Words.h"
#include "Workspace/CalendarDateText.h"

#include <QStringList>

#include <algorithm>

using namespace Qt::StringLiterals;

namespace {

bool isBefore(const CalendarEventSummary& left, const CalendarEventSummary& right)
{
    const auto order = std::pair(left.startDate, left.endDate) <=> std::pair(right.startDate, right.endDate);
    return order == 0 ? CanonicalText::compare(left.id, right.id) < 0 : order < 0;
}

// The last moment that belongs to it: what ends at midnight doesn't reach into the next day.
Date lastMoment(const CalendarEventSummary& event)
{
    return std::max(event.startDate, event.endDate - std::chrono::milliseconds(1));
}

QString daysText(const CalendarEventSummary& event, const QLocale& locale)
{
    constexpr std::chrono::hours longestDay{25}; // when the clocks go back
    const QString start = calendarDateText(event.startDate, CalendarDateParts::date, locale);
    if (event.endDate - event.startDate <= longestDay)
        return start;
    return start + u" – "_s + calendarDateText(lastMoment(event), CalendarDateParts::date, locale);
}

QString spanText(const CalendarEventSummary& event, CalendarDateParts partsOfEnd, const QLocale& locale)
{
    return calendarDateText(event.startDate, CalendarDateParts::dateAndTime, locale) + u" – "_s
        + calendarDateText(event.endDate, partsOfEnd, locale);
}

}

int CalendarIntegrationPolicy::clampedLookAheadDays(int days) { return std::clamp(days, 1, maximumLookAheadDays); }

std::optional<QString> CalendarIntegrationPolicy::boundedMetadata(const std::optional<QString>& text)
{
    const auto trimmed = trimmedUnlessBlank(text);
    return trimmed ? std::optional(boundedText(*trimmed, maximumMetadataTextBytes)) : std::nullopt;
}

QList<CalendarEventSummary> CalendarIntegrationPolicy::filter(
    const QList<CalendarEventSummary>& events, const QString& query, int limit)
{
    const QString searched = QueryNormalizer::normalize(boundedText(query, maximumQueryBytes));
    QList<CalendarEventSummary> found;
    std::copy_if(events.begin(), events.end(), std::back_inserter(found), [&](const CalendarEventSummary& event) {
        const QString text = event.title + u' ' + event.calendarTitle + u' ' + event.location.value_or(QString());
        return searched.isEmpty() || CanonicalText::contains(QueryNormalizer::normalize(text), searched);
    });
    std::stable_sort(found.begin(), found.end(), isBefore);
    return found.first(std::min<qsizetype>(found.size(), std::clamp(limit, 0, maximumEvents)));
}

QString CalendarIntegrationPolicy::timeText(const CalendarEventSummary& event, const QLocale& locale)
{
    using enum CalendarDateParts;
    const bool isTimeEnough = event.endDate - event.startDate < std::chrono::days(1); // also for an end after midnight
    return event.isAllDay ? daysText(event, locale) + u" — All day"_s
                          : spanText(event, isTimeEnough ? time : dateAndTime, locale);
}

QString CalendarIntegrationPolicy::clipboardText(const CalendarEventSummary& event, const QLocale& locale)
{
    const QString time = event.isAllDay ? u"All day — "_s + daysText(event, locale)
                                        : spanText(event, CalendarDateParts::dateAndTime, locale);
    QStringList lines = {event.title, time, event.calendarTitle};
    if (const auto location = trimmedUnlessBlank(event.location))
        lines.append(*location);
    return lines.join(u'\n');
}

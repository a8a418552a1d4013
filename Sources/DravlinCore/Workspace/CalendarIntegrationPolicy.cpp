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

QString timeText(const CalendarEventSummary& event, const QLocale& locale)
{
    if (event.isAllDay)
        return u"All day — "_s + calendarDateText(event.startDate, CalendarDateParts::date, locale);
    return calendarDateText(event.startDate, CalendarDateParts::dateAndTime, locale) + u" – "_s
        + calendarDateText(event.endDate, CalendarDateParts::dateAndTime, locale);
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

QString CalendarIntegrationPolicy::clipboardText(const CalendarEventSummary& event, const QLocale& locale)
{
    QStringList lines = {event.title, timeText(event, locale), event.calendarTitle};
    if (const auto location = trimmedUnlessBlank(event.location))
        lines.append(*location);
    return lines.join(u'\n');
}

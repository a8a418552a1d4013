#include "Personal/SystemCalendarClient.h"

#include <QDateTime>

CalendarAccessState SystemCalendarClient::authorizationState() const
{
    using enum CalendarAccessState;
    constexpr CalendarAccessState states[] = {unavailable, notDetermined, fullAccess};
    return states[std::size_t(m_store.access())];
}

AgendaReading<CalendarEventSummary> SystemCalendarClient::upcomingEvents(int lookAheadDays, std::stop_token stop)
{
    // Days of the calendar: one on which the clocks change has 23 or 25 hours.
    const Date start = m_now();
    const QDateTime end = QDateTime::fromMSecsSinceEpoch(millisecondsFromDate(start))
                              .addDays(CalendarIntegrationPolicy::clampedLookAheadDays(lookAheadDays));
    if (!end.isValid())
        throw Error(CalendarIntegrationError::invalidDateRange);

    const auto reading =
        m_store.read<CalendarEventSummary>(stop, start, Date(std::chrono::seconds(end.toSecsSinceEpoch())));
    if (!reading)
        throw Error(CalendarIntegrationError::readAccessUnavailable);
    return *reading;
}

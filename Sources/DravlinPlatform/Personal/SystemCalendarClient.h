#pragma once

#include "Personal/AgendaStore.h"
#include "Personal/CalendarEventStoreClient.h"

#include <functional>

// The calendars of the desktop's own store. Making one costs nothing:
//
//     displayName(SystemCalendarClient().authorizationState())
class SystemCalendarClient final : public CalendarEventStoreClient {
public:
    explicit SystemCalendarClient(const AgendaReader& reader = {}, std::function<Date()> now = currentDate)
        : m_store(AgendaKind::calendar, reader), m_now(std::move(now))
    {
    }

    CalendarAccessState authorizationState() const override;
    bool requestFullAccessExplicitly() override { return m_store.grant(); }
    AgendaReading<CalendarEventSummary> upcomingEvents(int lookAheadDays, std::stop_token stop = {}) override;

private:
    const AgendaStore m_store;
    const std::function<Date()> m_now;
};

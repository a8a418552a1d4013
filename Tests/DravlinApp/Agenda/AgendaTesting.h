#pragma once

#include "DravlinApp/OpenPage.h"
#include "Personal/CalendarEventStoreClient.h"

#include <atomic>
#include <mutex>

// Stands in for the desktop's store, which knows fewer states and doesn't fail when it is told to.
struct TestCalendar final : CalendarEventStoreClient {
    std::atomic<CalendarAccessState> state = CalendarAccessState::fullAccess;
    std::atomic<int> requests = 0, reads = 0, days = 0;
    std::atomic<bool> fails = false;
    std::mutex hold; // whoever has it keeps requests and reads waiting
    mutable std::mutex bus; // the same for looks at the access
    std::atomic<bool> isBusSilent = false;
    AgendaReading<CalendarEventSummary> events;

    CalendarAccessState authorizationState() const override
    {
        const std::lock_guard wait(bus);
        require(!isBusSilent, CalendarIntegrationError::readAccessUnavailable);
        return state;
    }

    bool requestFullAccessExplicitly() override
    {
        ++requests;
        answer();
        state = CalendarAccessState::fullAccess;
        return true;
    }

    AgendaReading<CalendarEventSummary> upcomingEvents(int lookAheadDays, std::stop_token) override
    {
        days = lookAheadDays;
        ++reads;
        answer();
        return events;
    }

private:
    void answer()
    {
        const std::lock_guard wait(hold);
        if (fails)
            throw Error(CalendarIntegrationError::readAccessUnavailable);
    }
};

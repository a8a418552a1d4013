#pragma once

#include "Workspace/AgendaReading.h"
#include "Workspace/CalendarAccessState.h"
#include "Workspace/CalendarIntegrationPolicy.h"

#include <memory>
#include <stop_token>

enum class CalendarIntegrationError { readAccessUnavailable, invalidDateRange };

// The user's calendars, to read and never to change. Calls may come from every thread.
class CalendarEventStoreClient {
public:
    virtual ~CalendarEventStoreClient() = default;

    // All of these block, and may throw. This one asks no user and reads no event.
    virtual CalendarAccessState authorizationState() const = 0;
    // The request is for the access button alone, and tells whether it was granted.
    virtual bool requestFullAccessExplicitly() = 0;
    virtual AgendaReading<CalendarEventSummary> upcomingEvents(int lookAheadDays, std::stop_token stop) = 0;
};

// The window's only way to its client: whichever that is, it isn't asked for events without access.
class CalendarIntegrationSession {
public:
    explicit CalendarIntegrationSession(std::shared_ptr<CalendarEventStoreClient> client) : m_client(std::move(client))
    {
    }

    CalendarAccessState authorizationState() const { return m_client->authorizationState(); }
    bool requestFullAccessExplicitly() const { return m_client->requestFullAccessExplicitly(); }

    AgendaReading<CalendarEventSummary> upcomingEvents(int lookAheadDays, std::stop_token stop = {}) const
    {
        if (!canReadEvents(authorizationState()))
            return {};
        return m_client->upcomingEvents(lookAheadDays, stop);
    }

private:
    std::shared_ptr<CalendarEventStoreClient> m_client;
};

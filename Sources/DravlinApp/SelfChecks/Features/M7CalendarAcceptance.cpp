#include "SelfChecks/Modes.h"

#include "Personal/CalendarEventStoreClient.h"
#include "SelfChecks/Features/AgendaEntrances.h"

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

namespace {

enum class M7CalendarAcceptanceError {
    implicitPermissionRequest,
    authorizedReadMissing,
    routeMissing,
    shortcutMissing
};
using enum M7CalendarAcceptanceError;

// It would hand out its event to anybody: holding back is up to the session.
struct M7CalendarFakeClient final : CalendarEventStoreClient {
    CalendarAccessState state = CalendarAccessState::notDetermined;
    int requestCount = 0;
    int readCount = 0;

    CalendarAccessState authorizationState() const override { return state; }

    bool requestFullAccessExplicitly() override
    {
        ++requestCount;
        state = CalendarAccessState::fullAccess;
        return true;
    }

    AgendaReading<CalendarEventSummary> upcomingEvents(int, std::stop_token) override
    {
        ++readCount;
        constexpr Date start(1'800'000'000s);
        return {{{u"calendar.acceptance"_s, u"Dravlin Calendar Acceptance"_s, start, start + 30min, false,
            u"Local Test"_s, u"Mac"_s}}};
    }
};

QString run()
{
    constexpr int days = 9999;
    const auto client = std::make_shared<M7CalendarFakeClient>();
    const CalendarIntegrationSession session(client);
    require(session.upcomingEvents(days).summaries.isEmpty() && client->readCount == 0 && client->requestCount == 0,
        implicitPermissionRequest);

    session.requestFullAccessExplicitly();
    const QList<CalendarEventSummary> events = session.upcomingEvents(days).summaries;
    require(events.size() == 1 && client->readCount == 1, authorizedReadMissing);

    require(AgendaEntrances::routes(
                u"calendar: acceptance"_s, LauncherQueryScope::calendar, {u"calendar.open"_s}, u"acceptance"_s),
        routeMissing);
    require(AgendaEntrances::hasShortcuts({u"global.calendar"_s, u"launcher.calendar"_s}), shortcutMissing);

    return u"explicit permission boundary + bounded local read + calendar routing/shortcuts PASS; "
           "fixture events %1."_s.arg(events.size());
}

}

// No event is read before the user asks for it. The user's own calendars stay untouched.
const SelfCheckMode m7CalendarAcceptance{"M7 Calendar integration smoke"_L1, run};

#include "Agenda/CalendarIntegrationController.h"

#include "Look/Controls.h"
#include "Personal/SystemCalendarClient.h"
#include "Text/Characters.h"
#include "Text/Words.h"
#include "Workspace/CalendarDateText.h"

using namespace Qt::StringLiterals;

namespace {

constexpr qsizetype maximumInitialQueryCharacters = 512;

AgendaEntry entryOf(const CalendarEventSummary& event)
{
    // The occurrences of a recurring event share their identifier, and an invitation may lie in two calendars.
    const QString id = QStringList{event.id, ISO8601::text(event.startDate), event.calendarTitle}.join(u'\n');
    const auto location = trimmedUnlessBlank(event.location);
    const QString title = location ? event.title + u" — "_s + *location : event.title;
    return {{id, {title, CalendarIntegrationPolicy::timeText(event, localeOfDates()), event.calendarTitle}},
        CalendarIntegrationPolicy::clipboardText(event, localeOfDates())};
}

QString statusOf(const AgendaReading<CalendarEventSummary>& events)
{
    const qsizetype count = events.summaries.size();
    const QString loaded = count > 0 ? u"Loaded %1 locally."_s.arg(counted(count, u"upcoming event"_s))
                                     : u"No upcoming events found in this range."_s;
    return "Calendar access: Full access. "_L1 + loaded + unreadRemark(events.unreadSources, u"calendar"_s);
}

}

CalendarIntegrationController::CalendarIntegrationController()
    : CalendarIntegrationController(std::make_shared<SystemCalendarClient>())
{
}

CalendarIntegrationController::CalendarIntegrationController(std::shared_ptr<CalendarEventStoreClient> client)
    : CalendarIntegrationController(
        std::move(client), Controls::choice(u"Range"_s, {u"Next 7 days"_s, u"Next 30 days"_s}))
{
}

CalendarIntegrationController::CalendarIntegrationController(
    std::shared_ptr<CalendarEventStoreClient> client, QComboBox* range)
    : AgendaWindow(
        {
            .name = u"Calendar"_s,
            .purpose = purpose.toString(),
            .contentType = u"text/calendar"_s,
            .searchPlaceholder = u"Search loaded events"_s,
            .columns = {{u"Event"_s, 265}, {u"When"_s, 315}, {u"Calendar"_s, 120}}, // room for two days with AM and PM
            .notLoaded = u"Calendar events could not be loaded. Dravlin did not modify Calendar data."_s,
            .details = u"Event details"_s,
        },
        range),
      m_session(std::move(client)), m_range(range)
{
    connect(range, &QComboBox::activated, this, [this] { refresh(); });
}

void CalendarIntegrationController::show(const std::optional<QString>& initialQuery)
{
    showSearching(
        initialQuery ? std::optional(Characters::first(*initialQuery, maximumInitialQueryCharacters)) : std::nullopt);
}

std::function<AgendaWindow::Access()> CalendarIntegrationController::looking() const
{
    return [session = m_session] { return accessOf(session.authorizationState()); };
}

AgendaWindow::Access CalendarIntegrationController::accessOf(CalendarAccessState state)
{
    using Kind = Access::Kind;
    switch (state) {
    case CalendarAccessState::notDetermined:
        return {Kind::missing,
            u"Calendar access is not connected. No permission prompt has been shown by this window."_s,
            u"Grant Calendar Access"_s};
    case CalendarAccessState::fullAccess:
        return {Kind::granted,
            u"Calendar access: Full access. Dravlin reads only the upcoming event metadata shown here and does not "
            "modify events."_s,
            u"Access Granted"_s};
    case CalendarAccessState::writeOnly:
        return {Kind::missing,
            u"Calendar currently has write-only access, which cannot read upcoming events. Grant full access to use "
            "this integration."_s,
            u"Grant Full Access"_s};
    case CalendarAccessState::denied:
        return {Kind::withheld,
            u"Calendar access was denied. Open the desktop's settings, then return here; Dravlin will recheck "
            "automatically."_s,
            u"Open Privacy Settings"_s};
    case CalendarAccessState::restricted:
        return {Kind::withheld, u"Calendar access is restricted by the desktop or device policy."_s,
            u"Open Privacy Settings"_s};
    case CalendarAccessState::unavailable:
        break;
    }
    return {Kind::unavailable, u"Calendar access is unavailable on this computer."_s, u"Calendar Unavailable"_s};
}

std::function<void()> CalendarIntegrationController::requesting() const
{
    return [session = m_session] { session.requestFullAccessExplicitly(); };
}

std::function<AgendaContents(std::stop_token)> CalendarIntegrationController::reading() const
{
    using namespace CalendarIntegrationPolicy;
    const int days = m_range->currentIndex() == 1 ? maximumLookAheadDays : defaultLookAheadDays;
    return [session = m_session, days](std::stop_token stop) {
        const auto events = session.upcomingEvents(days, stop);
        return AgendaContents(statusOf(events), events.summaries, entryOf, filter);
    };
}

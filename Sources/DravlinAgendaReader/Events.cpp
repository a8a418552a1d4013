#include "Events.h"

#include "Sources.h"
#include "Text/BoundedText.h"

#include <QTimeZone>

#include <libecal/libecal.h>

using namespace Qt::StringLiterals;
using namespace CalendarIntegrationPolicy;

namespace {

std::optional<QString> metadata(const char* text) { return boundedMetadata(QString::fromUtf8(text)); }

// A day, and a time without a zone, are meant for wherever the user is. Nothing for what isn't a date.
std::optional<Date> moment(ICalTime* time)
{
    ICalTimezone* const zone = i_cal_time_get_timezone(time);
    const QDate day(i_cal_time_get_year(time), i_cal_time_get_month(time), i_cal_time_get_day(time));
    if (!day.isValid())
        return std::nullopt;
    const QTime timeOfDay(i_cal_time_get_hour(time), i_cal_time_get_minute(time), i_cal_time_get_second(time));
    const qint64 seconds = i_cal_time_is_date(time) ? day.startOfDay().toSecsSinceEpoch()
        : zone                                      ? i_cal_time_as_timet_with_zone(time, zone)
                                                    : QDateTime(day, timeOfDay).toSecsSinceEpoch();
    return ISO8601::textOfSeconds(double(seconds)) ? dateFromSeconds(double(seconds)) : std::nullopt;
}

struct Calendar {
    QString title;
    QList<CalendarEventSummary> events = {};
};

gboolean addOccurrence(ICalComponent* event, ICalTime* start, ICalTime* end, gpointer target, GCancellable*, GError**)
{
    Calendar& calendar = *static_cast<Calendar*>(target);
    const std::optional<Date> startDate = moment(start);
    if (startDate && i_cal_component_get_status(event) != I_CAL_STATUS_CANCELLED) {
        calendar.events.append({
            .id = boundedText(QString::fromUtf8(i_cal_component_get_uid(event)), maximumMetadataTextBytes),
            .title = metadata(i_cal_component_get_summary(event)).value_or(u"Untitled event"_s),
            .startDate = *startDate,
            .endDate = moment(end).value_or(*startDate),
            .isAllDay = bool(i_cal_time_is_date(start)),
            .calendarTitle = calendar.title,
            .location = metadata(i_cal_component_get_location(event)),
        });
    }
    return true;
}

QList<CalendarEventSummary> eventsOf(ESource* source, const AgendaRequest& request, ICalTimezone* localZone)
{
    ECalClient* const client = E_CAL_CLIENT(
        e_cal_client_connect_sync(source, E_CAL_CLIENT_SOURCE_TYPE_EVENTS, dontWaitUntilOnline, nullptr, nullptr));
    if (!client)
        throw Error(SourceError::unreadable);
    if (localZone)
        e_cal_client_set_default_timezone(client, localZone);

    // The server lets all-day events begin and end at midnight in Greenwich, so it is asked for more than is wanted.
    constexpr std::chrono::days margin(1);
    Calendar calendar{metadata(e_source_get_display_name(source)).value_or(u"Calendar"_s)};
    e_cal_client_generate_instances_sync(client, time_t(secondsFromDate(request.start - margin)),
        time_t(secondsFromDate(request.end + margin)), nullptr, addOccurrence, &calendar);
    calendar.events.removeIf([&](const CalendarEventSummary& event) {
        const bool isOver = event.startDate < request.start && event.endDate <= request.start;
        return isOver || event.startDate >= request.end;
    });
    return calendar.events;
}

}

AgendaReading<CalendarEventSummary> readEvents(const AgendaRequest& request)
{
    ICalTimezone* const localZone = i_cal_timezone_get_builtin_timezone(QTimeZone::systemTimeZoneId().constData());
    auto reading = readSources(E_SOURCE_EXTENSION_CALENDAR, request,
        [request, localZone](ESource* source) { return eventsOf(source, request, localZone); });

    QList<CalendarEventSummary>& events = reading.summaries;
    std::ranges::stable_sort(events, [](const CalendarEventSummary& left, const CalendarEventSummary& right) {
        return left.startDate == right.startDate ? left.id.toUtf8() < right.id.toUtf8()
                                                 : left.startDate < right.startDate;
    });
    events = events.mid(0, maximumEvents);
    return reading;
}

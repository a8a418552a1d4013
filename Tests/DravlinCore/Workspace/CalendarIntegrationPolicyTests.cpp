#include "Workspace/CalendarIntegrationPolicy.h"

#include "Support/Testing.h"
#include "Workspace/CalendarAccessState.h"
#include "Workspace/CalendarDateText.h"

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

namespace {

// 2025-01-31 09:30 UTC
constexpr Date morning(1'738'315'800s);

QStringList found(const QList<CalendarEventSummary>& events, const QString& query, int limit = 10)
{
    QStringList identifiers;
    for (const auto& event : CalendarIntegrationPolicy::filter(events, query, limit))
        identifiers.append(event.id);
    return identifiers;
}

}

TEST(CalendarIntegrationPolicyTests, findsEventsInTheirOrder)
{
    const QList<CalendarEventSummary> events = {
        {u"late"_s, u"Café"_s, morning + 2h, morning + 3h, false, u"Private"_s, std::nullopt},
        {u"b"_s, u"Team  Sync"_s, morning, morning + 1h, false, u"Room 4"_s, u"Oslo"_s},
        {u"a"_s, u"Lunch"_s, morning, morning + 1h, false, u"Work"_s, std::nullopt},
        {u"short"_s, u"Call"_s, morning, morning + 5min, false, u"Work"_s, std::nullopt},
    };
    const QString blanks(4096, u' ');
    const std::pair<QString, QStringList> cases[] = {
        {u" \t\n"_s, {u"short"_s, u"a"_s, u"b"_s, u"late"_s}},
        {blanks + u"nothing"_s, {u"short"_s, u"a"_s, u"b"_s, u"late"_s}}, // cut before it is trimmed
        {u" TEAM   sync "_s, {u"b"_s}},
        {u"sync room"_s, {u"b"_s}},
        {u"oslo"_s, {u"b"_s}},
        {u"work"_s, {u"short"_s, u"a"_s}},
        {u"cafe"_s, {}},
        {u"CAFE\u0301"_s, {u"late"_s}},
    };
    for (const auto& [query, identifiers] : cases)
        EXPECT_EQ(found(events, query), identifiers) << query.trimmed().toStdString();

    EXPECT_EQ(found(events, u""_s, 2), QStringList({u"short"_s, u"a"_s}));
    for (const int limit : {0, -1})
        EXPECT_EQ(found(events, u""_s, limit), QStringList());
    EXPECT_EQ(found(QList<CalendarEventSummary>(300, events.first()), u""_s, 1000).size(), 256);
}

TEST(CalendarIntegrationPolicyTests, bounds)
{
    using namespace CalendarIntegrationPolicy;
    const std::pair<int, int> days[] = {{-5, 1}, {0, 1}, {1, 1}, {7, 7}, {30, 30}, {365, 30}};
    for (const auto& [asked, clamped] : days)
        EXPECT_EQ(clampedLookAheadDays(asked), clamped);

    EXPECT_EQ(boundedMetadata(std::nullopt), std::nullopt);
    EXPECT_EQ(boundedMetadata(u" \n "_s), std::nullopt);
    EXPECT_EQ(boundedMetadata(u" Lunch "_s), u"Lunch"_s);
    EXPECT_EQ(boundedMetadata(u' ' + QString(9000, u'é')), QString(4096, u'é'));
}

TEST(CalendarIntegrationPolicyTests, writesAnEventForPasting)
{
    const Date midnight = *ISO8601::date(u"2025-01-30T15:00:00Z"); // in Tokyo
    const CalendarEventSummary meeting = {u"1"_s, u"Team "_s, morning, morning + 24h, false, u""_s, u" Room 4 "_s};
    const CalendarEventSummary holiday = {u"2"_s, u"Holiday"_s, midnight, midnight + 24h, true, u"Private"_s, u"  "_s};
    const CalendarEventSummary trip = {u"3"_s, u"Trip"_s, midnight, midnight + 96h, true, u"Private"_s, {}};
    struct Case {
        CalendarEventSummary event;
        QString locale;
        QString text;
    };
    const Case cases[] = {
        {meeting, u"en_US"_s, u"Team \nJan 31, 2025, 6:30 PM – Feb 1, 2025, 6:30 PM\n\nRoom 4"_s},
        {meeting, u"de_AT"_s, u"Team \n31.01.2025, 18:30 – 01.02.2025, 18:30\n\nRoom 4"_s},
        {holiday, u"en_GB"_s, u"Holiday\nAll day — 31 Jan 2025\nPrivate"_s},
        {trip, u"en_GB"_s, u"Trip\nAll day — 31 Jan 2025 – 3 Feb 2025\nPrivate"_s},
    };
    qputenv("TZ", "Asia/Tokyo");
    for (const auto& [event, locale, text] : cases) {
        const QString copied = CalendarIntegrationPolicy::clipboardText(event, QLocale(locale));
        EXPECT_EQ(QString(copied).replace(u'\u202F', u' '), text); // some versions of ICU have a narrow space before PM
    }
    qunsetenv("TZ");
}

TEST(CalendarIntegrationPolicyTests, namesTheDayOfTheEndWhereTheTimeWouldNotTell)
{
    struct Case {
        QString start; // in Berlin
        std::chrono::minutes length;
        bool isAllDay;
        QString text;
    };
    const Case cases[] = {
        {u"2026-12-28T09:00:00Z"_s, 90min, false, u"28 Dec 2026, 10:00 – 11:30"_s},
        {u"2026-12-28T09:00:00Z"_s, 78h, false, u"28 Dec 2026, 10:00 – 31 Dec 2026, 16:00"_s},
        {u"2026-12-31T21:00:00Z"_s, 4h, false, u"31 Dec 2026, 22:00 – 02:00"_s},
        {u"2026-12-28T19:00:00Z"_s, 4h, false, u"28 Dec 2026, 20:00 – 00:00"_s},
        {u"2026-12-27T23:00:00Z"_s, 24h, false, u"28 Dec 2026, 00:00 – 29 Dec 2026, 00:00"_s},
        {u"2026-12-27T23:00:00Z"_s, 0h, false, u"28 Dec 2026, 00:00 – 00:00"_s},
        {u"2026-12-27T23:00:00Z"_s, 24h, true, u"28 Dec 2026 — All day"_s},
        {u"2026-12-27T23:00:00Z"_s, 0h, true, u"28 Dec 2026 — All day"_s},
        {u"2026-12-28T08:00:00Z"_s, 24h, true, u"28 Dec 2026 — All day"_s},
        {u"2026-10-24T22:00:00Z"_s, 25h, true, u"25 Oct 2026 — All day"_s}, // the clocks go back
        {u"2026-12-28T23:00:00Z"_s, 96h, true, u"29 Dec 2026 – 1 Jan 2027 — All day"_s},
        {u"2027-03-26T23:00:00Z"_s, 47h, true, u"27 Mar 2027 – 28 Mar 2027 — All day"_s}, // the clocks go forward
    };
    qputenv("TZ", "Europe/Berlin");
    for (const auto& [start, length, isAllDay, text] : cases) {
        const Date startDate = *ISO8601::date(start);
        const CalendarEventSummary event = {u"1"_s, u"Trip"_s, startDate, startDate + length, isAllDay, u"Work"_s, {}};
        EXPECT_EQ(CalendarIntegrationPolicy::timeText(event, QLocale(u"en_GB"_s)), text);
    }
    qunsetenv("TZ");
}

TEST(CalendarIntegrationPolicyTests, readsEventsWithFullAccessAlone)
{
    QStringList names;
    for (const CalendarAccessState state : allCases<CalendarAccessState>()) {
        EXPECT_EQ(canReadEvents(state), state == CalendarAccessState::fullAccess);
        names.append(displayName(state));
    }
    EXPECT_EQ(
        names.join(u'|'), u"Not connected|Full access|Write-only access|Access denied|Access restricted|Unavailable"_s);
}

TEST(CalendarIntegrationPolicyTests, haveTheDatesOfTheUsersCountryBesideEnglishTexts)
{
    const QByteArray all = qgetenv("LC_ALL");
    const auto reset = qScopeGuard([&] {
        qputenv("LC_ALL", all);
        qunsetenv("LC_TIME");
    });
    qputenv("LC_TIME", "de_DE.UTF-8");
    qputenv("LC_ALL", "en_GB.UTF-8");
    EXPECT_EQ(localeOfDates(), QLocale(u"en_GB"_s));
    qputenv("LC_ALL", "");
    EXPECT_EQ(localeOfDates(), QLocale(u"de_DE"_s));
    qputenv("LC_TIME", "C.UTF-8");
    EXPECT_EQ(localeOfDates(), QLocale());
}

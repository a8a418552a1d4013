#include "Workspace/CalendarIntegrationPolicy.h"

#include "Support/Testing.h"
#include "Workspace/CalendarAccessState.h"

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
    const CalendarEventSummary meeting = {u"1"_s, u"Team "_s, morning, morning + 24h, false, u""_s, u" Room 4 "_s};
    const CalendarEventSummary holiday = {u"2"_s, u"Holiday"_s, morning, morning + 24h, true, u"Private"_s, u"  "_s};
    struct Case {
        CalendarEventSummary event;
        QString locale;
        QString text;
    };
    const Case cases[] = {
        {meeting, u"en_US"_s, u"Team \nJan 31, 2025, 6:30 PM – Feb 1, 2025, 6:30 PM\n\nRoom 4"_s},
        {meeting, u"de_AT"_s, u"Team \n31.01.2025, 18:30 – 01.02.2025, 18:30\n\nRoom 4"_s},
        {holiday, u"en_GB"_s, u"Holiday\nAll day — 31 Jan 2025\nPrivate"_s},
    };
    qputenv("TZ", "Asia/Tokyo");
    for (const auto& [event, locale, text] : cases) {
        const QString copied = CalendarIntegrationPolicy::clipboardText(event, QLocale(locale));
        EXPECT_EQ(QString(copied).replace(u'\u202F', u' '), text); // some versions of ICU have a narrow space before PM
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

#include "Personal/SystemCalendarClient.h"
#include "Personal/SystemContactsClient.h"

#include "Processes/ChildProgram.h"
#include "Support/Programs.h"
#include "Support/SessionServices.h"
#include "Support/Testing.h"

#include <QCoreApplication>
#include <QDateTime>

#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

namespace {

// In Berlin the clocks go forward on 28 March 2027, in New York they did on the 14th.
constexpr char events[] = R"(BEGIN:VEVENT
UID:choir
SUMMARY:Choir
LOCATION: Town hall
DTSTART;TZID=Europe/Berlin:20270101T180000
DTEND;TZID=Europe/Berlin:20270101T193000
RRULE:FREQ=DAILY;UNTIL=20270330T220000Z
EXDATE;TZID=Europe/Berlin:20270326T180000
END:VEVENT
BEGIN:VEVENT
UID:choir
RECURRENCE-ID;TZID=Europe/Berlin:20270329T180000
SUMMARY:Choir\, later
DTSTART;TZID=Europe/Berlin:20270329T200000
DTEND;TZID=Europe/Berlin:20270329T210000
END:VEVENT
BEGIN:VEVENT
UID:choir
RECURRENCE-ID;TZID=Europe/Berlin:20270330T180000
SUMMARY:Choir
STATUS:CANCELLED
DTSTART;TZID=Europe/Berlin:20270330T180000
DTEND;TZID=Europe/Berlin:20270330T193000
END:VEVENT
BEGIN:VEVENT
UID:choir
RECURRENCE-ID;TZID=Europe/Berlin:20270105T180000
SUMMARY:Choir\, put off since January
DTSTART;TZID=Europe/Berlin:20270327T100000
DTEND;TZID=Europe/Berlin:20270327T110000
END:VEVENT
BEGIN:VEVENT
UID:birthday
SUMMARY:Birthday
DTSTART;VALUE=DATE:19600402
RRULE:FREQ=YEARLY
END:VEVENT
BEGIN:VEVENT
UID:today
SUMMARY:Today
DTSTART;VALUE=DATE:20270326
END:VEVENT
BEGIN:VEVENT
UID:yesterday
SUMMARY:Yesterday
DTSTART;VALUE=DATE:20270325
DTEND;VALUE=DATE:20270326
END:VEVENT
BEGIN:VEVENT
UID:b-floating
SUMMARY:Floating
DTSTART:20270331T090000
DTEND:20270331T100000
END:VEVENT
BEGIN:VEVENT
UID:a-untitled
SUMMARY:
LOCATION:
DTSTART:20270331T070000Z
END:VEVENT
BEGIN:VEVENT
UID:abroad
SUMMARY:Call
DTSTART;TZID=America/New_York:20270401T090000
DURATION:PT30M
END:VEVENT
BEGIN:VEVENT
UID:beyond
SUMMARY:Within 168 hours\, but not within seven days
DTSTART;TZID=Europe/Berlin:20270402T003000
DURATION:PT30M
END:VEVENT
BEGIN:VEVENT
UID:hourly
SUMMARY:Hourly
DTSTART:20270601T000000Z
RRULE:FREQ=HOURLY;COUNT=300
END:VEVENT
)";

QString inHome(const char* path) { return QDir::home().filePath(QString::fromUtf8(path)); }

void write(const QString& path, const QByteArray& contents)
{
    QDir().mkpath(QFileInfo(path).path());
    QSaveFile file(path);
    ASSERT_TRUE(file.open(QIODevice::WriteOnly) && file.write(contents) > 0 && file.commit());
}

AgendaReader builtReader(std::chrono::milliseconds patience = 60s)
{
    return {qEnvironmentVariable("DRAVLIN_PROGRAMS") + "/DravlinAgendaReader"_L1, patience};
}

SystemCalendarClient calendarAt(const char16_t* moment, const AgendaReader& reader = builtReader())
{
    return SystemCalendarClient(reader, [moment] { return *ISO8601::date(moment); });
}

constexpr char16_t fridayJustAfterMidnight[] = u"2027-03-25T23:10:00Z";

QStringList lines(const QList<CalendarEventSummary>& summaries)
{
    const auto local = [](Date date) {
        return QDateTime::fromMSecsSinceEpoch(millisecondsFromDate(date)).toString(u"d HH:mm");
    };
    QStringList all;
    for (const CalendarEventSummary& event : summaries) {
        all.append(u"%1 to %2%3: %4%5"_s.arg(local(event.startDate), local(event.endDate),
            event.isAllDay ? u", all day"_s : QString(), event.title,
            event.location ? u'@' + *event.location : QString()));
    }
    return all;
}

QByteArray card(const QByteArray& fields) { return "BEGIN:VCARD\nVERSION:3.0\n" + fields + "\nEND:VCARD\n"; }

void addCards(const QByteArray& cards)
{
    ASSERT_EQ(outputOf(QCoreApplication::applicationDirPath() + "/AddCards"_L1, {}, cards), "added");
}

bool serverRuns()
{
    return outputOf(u"gdbus"_s,
        {u"call"_s, u"--session"_s, u"--dest=org.freedesktop.DBus"_s, u"--object-path=/"_s,
            u"--method=org.freedesktop.DBus.ListNames"_s})
        .contains("evolution");
}

// The server stays once it has started, so whatever is true only until then is looked at here.
class AgendaStoreDesktopTests : public testing::Test {
protected:
    static void SetUpTestSuite()
    {
        qputenv("TZ", "Europe/Berlin");
        write(inHome(".local/share/evolution/calendar/system/calendar.ics"),
            "BEGIN:VCALENDAR\nVERSION:2.0\n"_ba + events + "END:VCALENDAR\n");
        SystemCalendarClient calendar(builtReader());
        SystemContactsClient contacts(builtReader());

        EXPECT_EQ(calendar.authorizationState(), CalendarAccessState::unavailable);
        EXPECT_EQ(contacts.authorizationState(), ContactsAccessState::unavailable);

        for (const char* service : {"Sources5", "Calendar8", "AddressBook10"})
            allowSessionService("org.gnome.evolution.dataserver."_ba + service);
        EXPECT_TRUE(comesTrue([&] { return calendar.authorizationState() == CalendarAccessState::notDetermined; }));
        EXPECT_EQ(errorOf<CalendarIntegrationError>([&] { calendar.upcomingEvents(7); }),
            CalendarIntegrationError::readAccessUnavailable);

        EXPECT_TRUE(calendar.requestFullAccessExplicitly());
        EXPECT_EQ(contacts.authorizationState(), ContactsAccessState::notDetermined); // each has its own consent
        EXPECT_EQ(errorOf<ContactsIntegrationError>([&] { contacts.contacts(); }),
            ContactsIntegrationError::readAccessUnavailable);
        EXPECT_TRUE(contacts.requestAccessExplicitly());
        EXPECT_FALSE(serverRuns());
    }
};

}

TEST_F(AgendaStoreDesktopTests, readsEachOccurrenceAtItsLocalTime)
{
    const auto reading = calendarAt(fridayJustAfterMidnight).upcomingEvents(7);
    EXPECT_EQ(lines(reading.summaries),
        (QStringList{
            u"26 00:00 to 27 00:00, all day: Today"_s,
            u"27 10:00 to 27 11:00: Choir, put off since January"_s,
            u"27 18:00 to 27 19:30: Choir@Town hall"_s,
            u"28 18:00 to 28 19:30: Choir@Town hall"_s,
            u"29 20:00 to 29 21:00: Choir, later"_s,
            u"31 09:00 to 31 09:00: Untitled event"_s,
            u"31 09:00 to 31 10:00: Floating"_s,
            u"1 15:00 to 1 15:30: Call"_s,
            u"2 00:00 to 3 00:00, all day: Birthday"_s,
        }));
    EXPECT_EQ(reading.summaries.value(0).calendarTitle, u"Personal"_s);
    EXPECT_EQ(reading.unreadSources, 0);
    EXPECT_EQ(calendarAt(fridayJustAfterMidnight).upcomingEvents(-3).summaries.size(), 1);
    EXPECT_TRUE(serverRuns());
}

TEST_F(AgendaStoreDesktopTests, keepsTheEarliestEvents)
{
    const auto many = calendarAt(u"2027-05-31T00:00:00Z").upcomingEvents(30).summaries;
    ASSERT_EQ(many.size(), 256);
    EXPECT_EQ(many.last().startDate, *ISO8601::date(u"2027-06-01T00:00:00Z") + 255h);
}

TEST_F(AgendaStoreDesktopTests, readsOddCardsAndKeepsTheFirstByName)
{
    QByteArray cards = card("UID:1\nN:Arden; Ada ;;;\nFN:Arden Ada\nORG:Old Mill;Bakery\nTEL:+1 555 0100\n"
                            "EMAIL:a@example.org\nEMAIL:A@example.org\nEMAIL:b@example.org\nEMAIL:c@example.org\n"
                            "EMAIL:d@example.org\nEMAIL:e@example.org")
        + card("UID:2\nFN:Bo in one piece") + card("UID:3\nORG:Corner Shop") + card("UID:4\nTEL:\nEMAIL: ")
        + card("UID:5\nFN:A list\nX-EVOLUTION-LIST:TRUE\nEMAIL:a@example.org")
        + card("UID:6\nN:;" + QByteArray(5000, 'D'));
    for (int number = 600; number > 0; --number)
        cards += card("N:" + QByteArray::number(number) + ";Zed");
    addCards(cards);

    const QList<ContactSummary> contacts = SystemContactsClient(builtReader()).contacts().summaries;
    ASSERT_EQ(contacts.size(), 512);
    const QList<ContactSummary> expected = {
        {u"1"_s, u"Arden Ada"_s, u"Old Mill"_s,
            {u"a@example.org"_s, u"b@example.org"_s, u"c@example.org"_s, u"d@example.org"_s}, {u"+1 555 0100"_s}},
        {u"2"_s, u"Bo in one piece"_s, {}, {}, {}},
        {u"3"_s, u"Corner Shop"_s, u"Corner Shop"_s, {}, {}},
        {u"6"_s, QString(4096, u'D'), {}, {}, {}},
        {u"4"_s, u"Unnamed contact"_s, {}, {}, {}},
    };
    EXPECT_EQ(Json::encode(contacts.first(expected.size())), Json::encode(expected));
    EXPECT_EQ(contacts.last().displayName, u"Zed 507"_s);
}

TEST_F(AgendaStoreDesktopTests, aReaderThatIsMissingOrFailsIsNoEmptyCalendar)
{
    EXPECT_EQ(SystemCalendarClient({u"/nowhere"_s}).authorizationState(), CalendarAccessState::unavailable);
    EXPECT_EQ(errorOf<AgendaReaderError>([] { SystemCalendarClient({u"/bin/false"_s}).upcomingEvents(7); }),
        AgendaReaderError::failed);

    const QString outOfReach = inHome("reader without a bus");
    write(outOfReach,
        "#!/bin/sh\nDBUS_SESSION_BUS_ADDRESS=unix:path=/dev/null exec "
            + builtReader().program.toUtf8().prepend('"').append('"'));
    QFile::setPermissions(outOfReach, QFile::ReadOwner | QFile::ExeOwner);
    try {
        SystemCalendarClient({outOfReach}).upcomingEvents(7);
        ADD_FAILURE() << "an empty calendar";
    } catch (const Error<AgendaReaderError>& error) {
        EXPECT_TRUE(error.sentence().value_or(QString()).contains("evolution-data-server"_L1)); // what to install
    }
}

TEST_F(AgendaStoreDesktopTests, aCalendarThatHangsCostsOnlyItsOwnEvents)
{
    const auto before = calendarAt(fridayJustAfterMidnight).upcomingEvents(7).summaries;

    // The server waits for somebody to write into this calendar's file.
    const QByteArray pipe = QFile::encodeName(inHome("hanging.ics"));
    ASSERT_EQ(::mkfifo(pipe.constData(), 0600), 0);
    const QString source = inHome(".config/evolution/sources/hanging.source");
    write(source,
        "[Data Source]\nDisplayName=Hanging\nEnabled=true\nParent=local-stub\n[Calendar]\nBackendName=local\n"
        "[Local Backend]\nCustomFile=file://"
            + pipe + '\n');

    AgendaReading<CalendarEventSummary> reading;
    EXPECT_TRUE(comesTrue([&] { // the server takes a moment to notice it
        reading = calendarAt(fridayJustAfterMidnight, builtReader(4s)).upcomingEvents(7);
        return reading.unreadSources > 0;
    }));
    EXPECT_EQ(reading.unreadSources, 1);
    EXPECT_EQ(lines(reading.summaries), lines(before));

    QFile::remove(source);
    ::close(::open(pipe.constData(), O_WRONLY | O_NONBLOCK));
}

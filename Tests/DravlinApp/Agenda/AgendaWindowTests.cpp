#include "Agenda/CalendarIntegrationController.h"
#include "Agenda/ContactsIntegrationController.h"

#include "DravlinApp/Agenda/AgendaTesting.h"

#include <QApplication>
#include <QComboBox>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

namespace {

const QString loadedThree = u"Calendar access: Full access. Loaded 3 upcoming events locally."_s;

class AgendaWindowTests : public testing::Test {
protected:
    AgendaWindowTests()
    {
        qputenv("TZ", "UTC");
        QLocale::setDefault(QLocale(u"en_GB"_s));
        const Date monday = *ISO8601::date(u"2027-03-08T00:00:00Z");
        calendar->events.summaries = {
            {u"choir"_s, u"Choir"_s, monday + 18h, monday + 25h, false, u"Personal"_s, u"Town hall"_s},
            {u"print"_s, u"Print deadline"_s, monday + 24h, monday + 48h, true, u"Work"_s, {}},
            {u"choir"_s, u"Choir"_s, monday + 42h, monday + 43h, false, u"Personal"_s, {}},
        };
    }
    ~AgendaWindowTests() override { QLocale::setDefault(QLocale::system()); }

    void comeBack()
    {
        for (const QEvent::Type type : {QEvent::WindowDeactivate, QEvent::WindowActivate}) {
            QEvent event(type);
            QApplication::sendEvent(&window, &event);
        }
    }

    bool offers(const QString& button) const
    {
        return QTest::qWaitFor(
            [&] {
                const auto buttons = window.findChildren<QPushButton*>();
                return std::ranges::any_of(
                    buttons, [&](const auto* found) { return found->text() == button && found->isEnabled(); });
            },
            30'000);
    }

    // Until no background work holds the client any more: each has had its turn to answer.
    bool settles() const
    {
        return QTest::qWaitFor([&] { return calendar.use_count() == 2; }, 30'000);
    }

    const std::shared_ptr<TestCalendar> calendar = std::make_shared<TestCalendar>();
    CalendarIntegrationController window{calendar};
    const OpenPage page{window};
};

struct TestContacts final : ContactsStoreClient {
    AgendaReading<ContactSummary> reading;

    ContactsAccessState authorizationState() const override { return ContactsAccessState::authorized; }
    bool requestAccessExplicitly() override { return true; }
    AgendaReading<ContactSummary> contacts(std::stop_token) override { return reading; }
};

}

TEST_F(AgendaWindowTests, neitherAsksNorReadsWithoutAccess)
{
    using enum CalendarAccessState;
    const std::tuple<CalendarAccessState, QString, bool, QString> cases[] = {
        {notDetermined, u"Grant Calendar Access"_s, true, u"is not connected"_s},
        {writeOnly, u"Grant Full Access"_s, true, u"write-only"_s},
        {denied, u"Open Privacy Settings"_s, true, u"Open the desktop's settings, then return here"_s},
        {restricted, u"Open Privacy Settings"_s, true, u"restricted by the desktop"_s},
        {unavailable, u"Calendar Unavailable"_s, false, u"unavailable on this computer."_s},
    };
    for (const auto& [state, button, isEnabled, words] : cases) {
        calendar->state = state;
        window.show(u"choir"_s);
        ASSERT_TRUE(QTest::qWaitForWindowActive(&window));
        const auto pressEarly = [&] {
            for (const Qt::Key early : {Qt::Key_Space, Qt::Key_Return})
                QTest::keyClick(window.focusWidget(), early);
        };
        pressEarly();
        EXPECT_TRUE(QTest::qWaitFor([&] { return page.status().contains(words); }, 30'000));
        pressEarly();
        EXPECT_TRUE(settles());
        EXPECT_EQ(page.button(button).isEnabled(), isEnabled);
        EXPECT_FALSE(page.search().isEnabled() || page.button(u"Recheck & Refresh"_s).isEnabled()
            || page.button(u"Copy Details"_s).isEnabled() || window.findChild<QComboBox*>()->isEnabled());
    }
    EXPECT_EQ(calendar->requests + calendar->reads, 0);
}

TEST_F(AgendaWindowTests, readsOnceAfterTheAccessButton)
{
    calendar->state = CalendarAccessState::notDetermined;
    window.show();
    ASSERT_TRUE(offers(u"Grant Calendar Access"_s));
    EXPECT_EQ(window.focusWidget(), &page.button(u"Grant Calendar Access"_s));
    for (const Qt::Key key : {Qt::Key_C, Qt::Key_Return}) // meant for a search
        QTest::keyClick(window.focusWidget(), key);
    EXPECT_EQ(calendar->requests, 0);
    page.button(u"Grant Calendar Access"_s).click();
    EXPECT_EQ(page.status(), u"Waiting for your Calendar permission choice…"_s);
    EXPECT_FALSE(page.button(u"Grant Calendar Access"_s).isEnabled());

    ASSERT_TRUE(page.says(loadedThree));
    EXPECT_EQ(page.column(0), (QStringList{u"Choir — Town hall"_s, u"Print deadline"_s, u"Choir"_s}));
    EXPECT_EQ(page.column(1),
        (QStringList{u"8 Mar 2027, 18:00 – 01:00"_s, u"9 Mar 2027 — All day"_s, u"9 Mar 2027, 18:00 – 19:00"_s}));
    EXPECT_EQ(page.table().selectedRow(), 0);
    EXPECT_EQ(window.focusWidget(), &page.search());
    EXPECT_FALSE(page.button(u"Access Granted"_s).isEnabled());
    EXPECT_EQ(std::tuple(+calendar->requests, +calendar->reads, +calendar->days), std::tuple(1, 1, 7));

    QTest::keyClick(window.findChild<QComboBox*>(), Qt::Key_Down);
    EXPECT_TRUE(QTest::qWaitFor([&] { return calendar->days == 30; }));
}

TEST_F(AgendaWindowTests, searchesWhatIsLoadedAndKeepsTheOccurrenceSelected)
{
    window.show();
    ASSERT_TRUE(page.says(loadedThree));
    for (const Qt::Key arrow : {Qt::Key_Up, Qt::Key_Down, Qt::Key_Down, Qt::Key_Down})
        QTest::keyClick(&page.search(), arrow);
    EXPECT_EQ(page.table().selectedRow(), 2);
    QTest::keyClicks(&page.search(), u"cho"_s);
    EXPECT_EQ(page.column(0).size(), 2);
    EXPECT_EQ(page.table().selectedRow(), 1);

    QTest::keyClicks(&page.search(), u"p"_s);
    EXPECT_EQ(page.column(0), QStringList());
    EXPECT_FALSE(page.button(u"Copy Details"_s).isEnabled());
    EXPECT_EQ(page.status(), loadedThree);
    EXPECT_EQ(calendar->reads, 1);
}

TEST_F(AgendaWindowTests, countsWhatWasLoadedAndWhatWasNot)
{
    const auto one = calendar->events.summaries.first(1);
    const std::pair<AgendaReading<CalendarEventSummary>, QString> cases[] = {
        {{one}, u"Loaded 1 upcoming event locally."_s},
        {{}, u"No upcoming events found in this range."_s},
        {{one, 2}, u"Loaded 1 upcoming event locally. 2 calendars could not be read."_s},
    };
    for (const auto& [events, sentence] : cases) {
        calendar->events = events;
        window.show();
        EXPECT_TRUE(page.says("Calendar access: Full access. "_L1 + sentence));
    }
}

TEST_F(AgendaWindowTests, saysWhenAReadOrARequestFails)
{
    window.show();
    ASSERT_TRUE(page.says(loadedThree));
    calendar->fails = true;
    page.button(u"Recheck & Refresh"_s).click();
    EXPECT_TRUE(page.says(u"Calendar events could not be loaded. Dravlin did not modify Calendar data."_s));
    EXPECT_EQ(page.column(0), QStringList());
    EXPECT_FALSE(page.button(u"Copy Details"_s).isEnabled());

    calendar->state = CalendarAccessState::notDetermined;
    window.show();
    ASSERT_TRUE(offers(u"Grant Calendar Access"_s));
    page.button(u"Grant Calendar Access"_s).click();
    EXPECT_TRUE(page.says(u"Calendar permission request failed safely. Try again; no Calendar data was read."_s));
    EXPECT_TRUE(page.button(u"Grant Calendar Access"_s).isEnabled());
}

TEST_F(AgendaWindowTests, looksAgainWhenTheUserComesBack)
{
    window.show();
    ASSERT_TRUE(page.says(loadedThree));
    calendar->events.summaries.removeLast();
    comeBack();
    EXPECT_TRUE(QTest::qWaitFor([&] { return page.column(0).size() == 2; }));

    calendar->state = CalendarAccessState::denied;
    comeBack();
    EXPECT_TRUE(QTest::qWaitFor([&] { return page.column(0).isEmpty(); }));
}

TEST_F(AgendaWindowTests, waitsForASlowDesktopWithoutTakingAnythingAway)
{
    window.show();
    ASSERT_TRUE(page.says(loadedThree));
    {
        const std::lock_guard slow(calendar->bus);
        comeBack();
        comeBack();
        QTest::keyClicks(&page.search(), u"print"_s);
        EXPECT_EQ(page.column(0), QStringList(u"Print deadline"_s));
        calendar->isBusSilent = true;
    }
    EXPECT_TRUE(page.says(u"Calendar events could not be loaded. Dravlin did not modify Calendar data."_s));
    EXPECT_EQ(page.column(0), QStringList(u"Print deadline"_s));
    calendar->isBusSilent = false;
    comeBack();
    EXPECT_TRUE(page.says(loadedThree));
}

TEST_F(AgendaWindowTests, keepsItsSearchOnlyWhileItIsOpen)
{
    window.show(u"e\u0301"_s.repeated(600));
    EXPECT_EQ(page.search().text(), u"e\u0301"_s.repeated(512));
    window.show(u"work"_s);
    window.show();
    ASSERT_TRUE(page.says(loadedThree));
    EXPECT_EQ(page.column(0), QStringList(u"Print deadline"_s));

    window.close();
    EXPECT_EQ(page.search().text(), QString());
    EXPECT_EQ(page.column(0), QStringList());
}

TEST_F(AgendaWindowTests, nothingArrivesInAClosedWindow)
{
    for (const auto state : {CalendarAccessState::fullAccess, CalendarAccessState::notDetermined}) {
        calendar->state = state;
        calendar->reads = 0;
        {
            const std::lock_guard hanging(calendar->hold);
            window.show();
            if (state == CalendarAccessState::notDetermined && offers(u"Grant Calendar Access"_s))
                page.button(u"Grant Calendar Access"_s).click();
            ASSERT_TRUE(QTest::qWaitFor([&] { return calendar->reads + calendar->requests == 1; }));
            window.close();
        }
        comeBack();
        EXPECT_TRUE(settles());
        EXPECT_EQ(page.column(0), QStringList());
        EXPECT_EQ(calendar->reads + calendar->requests, 1);
    }
}

TEST(ContactsIntegrationControllerTests, showsTheFirstWayToReachEachPerson)
{
    const auto contacts = std::make_shared<TestContacts>();
    contacts->reading = {{
                             {u"1"_s, u"Cy"_s, {}, {}, {}},
                             {u"2"_s, u"Ada"_s, u"Old Mill"_s, {u"a@example.org"_s, u"b@example.org"_s}, {u"1"_s}},
                             {u"3"_s, u"Bo"_s, {}, {}, {u"2"_s, u"3"_s}},
                         },
        1};
    ContactsIntegrationController window(contacts);
    const OpenPage page(window);
    window.show();
    ASSERT_TRUE(
        page.says(u"Contacts access: Full access. Loaded 3 contacts locally. 1 address book could not be read."_s));
    EXPECT_EQ(page.column(0), (QStringList{u"Ada"_s, u"Bo"_s, u"Cy"_s}));
    EXPECT_EQ(page.column(1), (QStringList{u"a@example.org"_s, u"2"_s, {}}));
    EXPECT_EQ(page.column(2), (QStringList{u"Old Mill"_s, {}, {}}));

    contacts->reading = {};
    window.show(u"€"_s.repeated(2000));
    EXPECT_EQ(page.search().text().size(), 4096 / 3);
    EXPECT_TRUE(page.says(u"Contacts access: Full access. No contacts were returned."_s));
}

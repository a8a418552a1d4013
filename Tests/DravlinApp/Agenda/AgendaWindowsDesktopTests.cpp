#include "Agenda/CalendarIntegrationController.h"
#include "Agenda/ContactsIntegrationController.h"
#include "Agenda/IntegrationDiagnosticsController.h"

#include "Actions/CommandDispatch.h"
#include "Base/Publisher.h"
#include "DravlinApp/Actions/TestLauncher.h"
#include "DravlinApp/Agenda/AgendaTesting.h"
#include "DravlinApp/Viewer.h"

#include <QTextEdit>

using namespace Qt::StringLiterals;

namespace {

QString clipboardText() { return QString::fromUtf8(outputOf(u"xclip"_s, {u"-o"_s, u"-selection"_s, u"clipboard"_s})); }

}

TEST(AgendaWindowsDesktopTests, commandsOpenTheirKeptWindowsWithWhatWasTyped)
{
    TestLauncher launcher;
    const auto opens = [&](const QString& command, const Page& window, const QString& status) {
        CommandRequest request{.command = {}, .argument = u"mira"_s};
        request.command.id = {command};
        launcher.takeKeyboardBack();
        performCommand(launcher, request);
        EXPECT_TRUE(window.isVisible());
        EXPECT_EQ(launcher.state, TestLauncher::State::hidden);
        EXPECT_EQ(launcher.model().statusMessage(), status);
        performCommand(launcher, CommandID{command}); // as its hot key does
        EXPECT_EQ(window.findChild<QLineEdit*>()->text(), u"mira"_s);
    };
    opens(u"calendar.open"_s, launcher.kept<CalendarIntegrationController>("calendar"_L1),
        u"Calendar opened — access remains explicit"_s);
    opens(u"contacts.open"_s, launcher.kept<ContactsIntegrationController>("contacts"_L1),
        u"Contacts opened — access remains explicit"_s);
}

TEST(AgendaWindowsDesktopTests, copiesTheSelectedEvent)
{
    const auto calendar = std::make_shared<TestCalendar>();
    QList<CalendarEventSummary>& events = calendar->events.summaries;
    for (const QString& title : {u"Choir"_s, u"Dentist"_s, u"Dinner"_s})
        events.append({title, title, {}, {}, false, u"Personal"_s, {}});
    CalendarIntegrationController window(calendar);
    const OpenPage page(window);
    window.show(u"d"_s);
    ASSERT_TRUE(QTest::qWaitFor([&] { return page.column(0).size() == 2; }, 30'000));

    {
        const std::lock_guard slow(calendar->hold);
        page.button(u"Recheck & Refresh"_s).click();
        QTest::keyClick(&page.search(), Qt::Key_Return);
        ASSERT_TRUE(page.says(u"Event details copied."_s));
        EXPECT_EQ(clipboardText(), CalendarIntegrationPolicy::clipboardText(events[1], QLocale()));
        events.removeFirst();
        events.append({u"Drums"_s, u"Drums"_s, {}, {}, false, u"Personal"_s, {}});
    }
    ASSERT_TRUE(QTest::qWaitFor([&] { return page.column(0).size() == 3; }, 30'000));
    EXPECT_EQ(page.status(), u"Event details copied."_s); // the read has ended since

    const QPoint second = page.table().visualRect(page.table().model()->index(1, 0)).center();
    QTest::mouseClick(page.table().viewport(), Qt::LeftButton, {}, second);
    QTest::mouseDClick(page.table().viewport(), Qt::LeftButton, {}, second);
    EXPECT_TRUE(comesTrue([] { return clipboardText().startsWith("Dinner\n"_L1); }));
}

TEST(AgendaWindowsDesktopTests, opensTheUsersApplicationOrSaysThatThereIsNone)
{
    ContactsIntegrationController contacts;
    CalendarIntegrationController calendar;
    const QString started = QDir::home().filePath(u"started"_s);
    writeFile(QDir::home().filePath(u".local/share/applications/planner.desktop"_s),
        "[Desktop Entry]\nType=Application\nName=Planner\nMimeType=text/calendar;\nExec=touch " + started.toUtf8());
    writeFile(QDir::home().filePath(u".config/mimeapps.list"_s),
        "[Default Applications]\ntext/calendar=planner.desktop\n[Added Associations]\ntext/calendar=planner.desktop\n");
    ASSERT_TRUE(becomesDefault("planner.desktop", "text/calendar"));

    OpenPage(calendar).button(u"Open Calendar"_s).click();
    EXPECT_TRUE(comesTrue([&] { return QFile::exists(started); }));
    OpenPage(contacts).button(u"Open Contacts"_s).click();
    EXPECT_TRUE(OpenPage(contacts).says(u"The Contacts app could not be located."_s));
}

TEST(AgendaWindowsDesktopTests, diagnosticsAreTenLinesToCopy)
{
    IntegrationDiagnosticsController window;
    const OpenPage page(window);
    window.show();
    EXPECT_TRUE(comesTrue([&] { return page.status().startsWith("Authorization states rechecked at "_L1); }));
    QTest::keyClicks(window.findChild<QTextEdit*>(), u"not for editing"_s);
    page.button(u"Copy Diagnostics"_s).click();
    ASSERT_TRUE(page.says(u"Support-safe diagnostics copied."_s));
    EXPECT_EQ(clipboardText(),
        u"Dravlin integration diagnostics\nVersion: %1 build %2\nBundle ID: com.quenzel.dravlin\n"
        "Calendar authorization: Unavailable\nContacts authorization: Unavailable\n"
        "Calendar purpose string present: yes\nContacts purpose string present: yes\n"
        "Calendar data read: no\nContacts data read: no\nNetwork activity: no"_s.arg(Publisher::version)
            .arg(Publisher::buildNumber));

    EXPECT_TRUE(window.snapshotText(CalendarAccessState::writeOnly, ContactsAccessState::notDetermined)
                    .contains("Calendar authorization: Write-only access\nContacts authorization: Not connected\n"_L1));
}

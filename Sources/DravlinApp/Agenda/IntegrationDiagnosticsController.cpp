#include "Agenda/IntegrationDiagnosticsController.h"

#include "Agenda/CalendarIntegrationController.h"
#include "Agenda/ContactsIntegrationController.h"
#include "Base/Publisher.h"
#include "Base/UserFolders.h"
#include "Editors/DesktopErrands.h"
#include "Look/Controls.h"
#include "Look/Label.h"
#include "Look/TextWell.h"
#include "Personal/SystemCalendarClient.h"
#include "Personal/SystemContactsClient.h"
#include "Workspace/CalendarDateText.h"

using namespace Qt::StringLiterals;

IntegrationDiagnosticsController::IntegrationDiagnosticsController()
    : Page({.title = u"Integration Diagnostics"_s,
        .heading = u"Calendar & Contacts Diagnostics"_s,
        .sentence =
            u"This view reads authorization state and the version only. It does not read Calendar events or Contacts, "
            "request permission, or send anything over the network."_s,
        .size = {720, 520},
        .minimumSize = QSize(620, 420)}),
      m_diagnostics(new TextWell(u"Diagnostics"_s, TextWell::Kind::code)), m_status(new StatusLine)
{
    m_diagnostics->setTextInteractionFlags(Qt::TextSelectableByMouse | Qt::TextSelectableByKeyboard);
    // The desktop's settings have no page for either.
    const auto openPrivacy = [this] { DesktopErrands::openSettings(*m_status); };
    const auto copy = [this] {
        DesktopErrands::copy(*m_status, m_diagnostics->text(), u"Support-safe diagnostics copied."_s,
            u"Diagnostics could not be copied."_s);
    };

    m_copy = Controls::button(u"Copy Diagnostics"_s, copy);
    m_copy->setEnabled(false);

    add(m_diagnostics);
    addRow(
        {Controls::button(u"Recheck"_s, [this] { refresh(); }), Controls::button(u"Calendar Privacy…"_s, openPrivacy),
            Controls::button(u"Contacts Privacy…"_s, openPrivacy), m_copy});
    add(m_status);
    add(new Label(Label::Kind::small,
        u"If the desktop reports a stale Calendar or Contacts denial, open its settings and recheck Dravlin. "
        "Permission recovery never grants access automatically."_s));
}

void IntegrationDiagnosticsController::show()
{
    refresh();
    present();
}

QString IntegrationDiagnosticsController::snapshotText(CalendarAccessState calendar, ContactsAccessState contacts)
{
    const auto presence = [](QStringView purpose) { return purpose.isEmpty() ? u"NO"_s : u"yes"_s; };
    return QStringList{
        u"Dravlin integration diagnostics"_s,
        u"Version: %1 build %2"_s.arg(Publisher::version).arg(Publisher::buildNumber),
        u"Bundle ID: "_s + UserFolders::dravlin,
        "Calendar authorization: "_L1 + displayName(calendar),
        "Contacts authorization: "_L1 + displayName(contacts),
        u"Calendar purpose string present: "_s + presence(CalendarIntegrationController::purpose),
        u"Contacts purpose string present: "_s + presence(ContactsIntegrationController::purpose),
        u"Calendar data read: no"_s,
        u"Contacts data read: no"_s,
        u"Network activity: no"_s,
    }
        .join(u'\n');
}

void IntegrationDiagnosticsController::refresh()
{
    m_status->sayWhileWorking(m_status->text());
    const auto read = [](std::stop_token) {
        return snapshotText(SystemCalendarClient().authorizationState(), SystemContactsClient().authorizationState());
    };
    const auto show = [this](std::future<QString> snapshot) {
        try {
            m_diagnostics->setText(snapshot.get());
            m_copy->setEnabled(true);
            m_status->say(u"Authorization states rechecked at %1."_s.arg(
                calendarDateText(currentDate(), CalendarDateParts::timeWithSeconds, localeOfDates())));
        } catch (const Error<AgendaReaderError>& error) {
            qWarning("There are no diagnostics: %s", error.what());
            m_status->say(u"The desktop doesn't answer. Try again later."_s);
        }
    };
    m_reading = Background::run(this, Background::Kind::longWait, read, show);
}

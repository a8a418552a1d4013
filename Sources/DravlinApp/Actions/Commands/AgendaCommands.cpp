#include "Actions/CommandTables.h"

#include "Agenda/CalendarIntegrationController.h"
#include "Agenda/ContactsIntegrationController.h"

using namespace Qt::StringLiterals;

namespace {

void openCalendarIntegration(LauncherContext& launcher, const CommandRequest& request)
{
    launcher.prepareForDedicatedToolWindow();
    launcher.kept<CalendarIntegrationController>("calendar"_L1).show(request.argument);
    launcher.errand().mention(u"Calendar opened — access remains explicit"_s);
}

void openContactsIntegration(LauncherContext& launcher, const CommandRequest& request)
{
    launcher.prepareForDedicatedToolWindow();
    launcher.kept<ContactsIntegrationController>("contacts"_L1).show(request.argument);
    launcher.errand().mention(u"Contacts opened — access remains explicit"_s);
}

}

CommandTable agendaCommands()
{
    using enum CommandPermission;
    return {
        {"calendar.open"_L1, openCalendarIntegration, "Calendar",
            "Review upcoming events locally after explicit Calendar access", "calendar",
            "calendar, event, events, schedule, agenda, today, tomorrow", "calendar, events, agenda, schedule",
            {"open", "Open"}, calendar},
        {"contacts.open"_L1, openContactsIntegration, "Contacts",
            "Search bounded contact details locally after explicit Contacts access", "person.crop.circle",
            "contacts, contact, people, person, phone, email", "contacts, people, address book", {"open", "Open"},
            contacts},
    };
}

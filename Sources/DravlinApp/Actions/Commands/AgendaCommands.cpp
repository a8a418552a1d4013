#include "Actions/CommandTables.h"

#include "Agenda/CalendarIntegrationController.h"
#include "Agenda/ContactsIntegrationController.h"

using namespace Qt::StringLiterals;

namespace {

void openCalendarIntegration(LauncherContext& launcher, const CommandRequest& request)
{
    launcher.prepareForDedicatedToolWindow();
    launcher.kept<CalendarIntegrationController>("calendar"_L1).show(request.argument);
    launcher.model().setStatusMessage(u"Calendar opened — access remains explicit"_s);
}

void openContactsIntegration(LauncherContext& launcher, const CommandRequest& request)
{
    launcher.prepareForDedicatedToolWindow();
    launcher.kept<ContactsIntegrationController>("contacts"_L1).show(request.argument);
    launcher.model().setStatusMessage(u"Contacts opened — access remains explicit"_s);
}

}

CommandTable agendaCommands()
{
    return {
        {"calendar.open"_L1, openCalendarIntegration},
        {"contacts.open"_L1, openContactsIntegration},
    };
}

#include "Actions/CommandTables.h"

using namespace Qt::StringLiterals;

CommandTable agendaCommands()
{
    return {
        {"calendar.open"_L1, notAvailableYet},
        {"contacts.open"_L1, notAvailableYet},
    };
}

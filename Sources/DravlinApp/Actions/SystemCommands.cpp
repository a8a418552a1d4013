#include "Actions/CommandTables.h"

using namespace Qt::StringLiterals;

CommandTable systemCommands()
{
    return {
        {"system."_L1, notAvailableYet},
    };
}

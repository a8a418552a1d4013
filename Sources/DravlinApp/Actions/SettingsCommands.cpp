#include "Actions/CommandTables.h"

using namespace Qt::StringLiterals;

CommandTable settingsCommands()
{
    return {
        {"launcher.open-settings"_L1, notAvailableYet},
        {"launcher.open-shortcuts"_L1, notAvailableYet},
        {"launcher.manage-search-locations"_L1, notAvailableYet},
        {"launcher.open-accessibility"_L1, notAvailableYet},
        {"window.open-accessibility"_L1, notAvailableYet},
        {"launcher.show-about"_L1, notAvailableYet},
    };
}

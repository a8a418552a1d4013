#pragma once

// KDE's list of all programs' keys, changed as its own settings change it. These calls block.
namespace KdeShortcuts {

void releaseAltSpace(); // whoever has it keeps its other keys
void giveAltSpace(); // to the Dravlin that runs, which has ShortcutPortal's keys
bool isAltSpaceOurs();

}

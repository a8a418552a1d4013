#pragma once

#include <QString>

// KDE's list of all programs' keys, changed as its own settings change it. These calls block.
namespace KdeShortcuts {

// As KDE's own programs do. What the user has changed there stays, also from a Dravlin that had another name. The
// trigger is written as for portals.
void add(const QString& name, const QString& title, const QString& trigger);
// Whether the user has switched it off there since, or chosen another key. One that was never free isn't given up.
bool isGivenUp(const QString& name, const QString& trigger);
void releaseAltSpace(); // whoever has it keeps its other keys
void giveAltSpace(); // to the Dravlin that runs, which has ShortcutPortal's keys
bool isAltSpaceOurs();

}

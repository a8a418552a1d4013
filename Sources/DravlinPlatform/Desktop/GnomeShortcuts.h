#pragma once

// GNOME's keys, changed as its own settings change them. Since version 48 it gives some to programs, by ShortcutPortal;
// before, it runs a command. These calls block.
namespace GnomeShortcuts {

void releaseAltSpace();
void giveAltSpace();
bool isAltSpaceOurs();

}

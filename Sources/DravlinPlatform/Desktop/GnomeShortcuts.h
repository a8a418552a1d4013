#pragma once

// GNOME's keys, changed as its own settings change them. Since version 48 it gives some to programs, by ShortcutPortal;
// before, it runs a command. These calls block.
namespace GnomeShortcuts {

void releaseAltSpace();
void giveAltSpace();
bool isAltSpaceOurs();
void renewCommand(); // if one that giveAltSpace() has made still has the key
// Once GNOME has said that it gives Dravlin keys of its own. It lists them a moment later, and these calls look there.
void awaitKeysFromPortal();
// The command that stood in for this where GNOME by now hands the key to Dravlin itself. False where there is none.
bool endCommand();

}

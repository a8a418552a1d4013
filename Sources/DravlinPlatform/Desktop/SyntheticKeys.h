#pragma once

#include "Desktop/DesktopError.h"

// Keys that are typed for the user, into whatever window is active. Safe to call from every thread.
namespace SyntheticKeys {

// Whether this desktop lets programs do it and says which window is active.
bool areAvailable();

// In a terminal Ctrl+V belongs to the program that runs there.
enum class Receiver { application, terminal };

// Presses what pastes, after letting go of the keys that the user still holds: Shift+Return would else paste with
// Ctrl+Shift+V. Throws DesktopError; then no key was pressed.
void paste(Receiver receiver);

// Presses it through the desktop's portal, which must be allowed. Nobody can let go of the user's keys there, so wait
// for that while a window of ours has the keyboard: no other learns of it.
void pasteIntoNativeWindow();
void waitForReleasedKeys();

}

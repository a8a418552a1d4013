#pragma once

#include "X11/DesktopError.h"

#include <QList>

// Keys that are typed for the user, into whatever window is active. Safe to call from every thread.
namespace SyntheticKeys {

// Whether this desktop lets programs do it and says which window is active.
bool areAvailable();

// In a terminal Ctrl+V belongs to the program that runs there. A native one that has the keyboard all the while can't
// be handed a selection.
enum class Receiver { application, terminal, terminalWithKeyboard };

// Presses what pastes, after letting go of the keys that the user still holds: Shift+Return would else paste with
// Ctrl+Shift+V. Throws DesktopError; then no key was pressed.
void paste(Receiver receiver);

// Gives the keys that paste into a native window of a Wayland desktop, for KeyboardPortal::press(). While a window of
// ours has the keyboard: only then does KDE hand text on to native terminals.
QList<int> prepareNativePaste(Receiver receiver);
// Nobody can let go of the user's keys there, and only a window of ours learns when they have done so.
void waitForReleasedKeys();

}

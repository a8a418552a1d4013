#pragma once

#include "Desktop/ApplicationWindows.h"

#include <QPoint>

#include <functional>

class QKeyEvent;
class QWindow;

// What Dravlin asks of the desktop for its own windows, where Qt has no word for it.

// Lets the window manager keep a window in front of another, as it does with a dialog, until the other one hides. For
// two of ours that Qt must not know as dialog and owner, since it would keep the keys from both at once. Throws
// DesktopError.
void keepInFrontOf(const ApplicationWindow& owner, const ApplicationWindow& window);

// Puts a window right behind another one, once, after all that Qt has asked for it. Throws DesktopError.
void putBehind(const ApplicationWindow& front, const ApplicationWindow& window);

// Takes a dialog or a tool from its owner, and out of the group that Qt puts all our windows into: before it is shown,
// or once its owner has hidden. While it has no owner to be seen, it would count as a dialog of them all: KWin would
// open it on their workspace, and take the user there.
void standAlone(const ApplicationWindow& window);

// Calls what shows a window, and leaves it to the desktop to place it. Once it was shown, Qt 6.11 asks for its last
// place.
void showUnplaced(QWindow& window, const std::function<void()>& show);

// Moves a window that has just been shown, in pixels of the X server. Where Qt itself is told of a place, it asks for
// that one each time.
void moveOnce(const ApplicationWindow& window, QPoint corner);

// Moves a window that has stayed on another of the desktop's workspaces. Where only new windows get the keyboard, it
// comes as one of them, with its corner at that pixel of the X server. Throws DesktopError.
void bringHere(const ApplicationWindow& window, QPoint corner);

// Lets it have a key once more, for what has the keyboard there by now. Input methods hear of this, and not of what Qt
// itself hands on.
void pressAnew(const ApplicationWindow& window, const QKeyEvent& key);

// On all desktops and in no task bar, for as long as the window stays open. Throws DesktopError.
void showBesideApplications(const ApplicationWindow& window);

#pragma once

#include "X11/DesktopError.h"

// A window of another program, and the application that it belongs to. A dialog's is that of its main window.
struct ApplicationWindow {
    quint32 id = 0;
    qint64 processID = 0; // 0 when the window doesn't tell
    QString applicationIdentifier = {}; // as InstalledApplications knows it, else what the window calls itself
    QString applicationName = {};
    QString windowClass = {}; // what it calls itself, whichever application that is
    // One of a Wayland desktop's own windows. X11 neither tells more of it nor reaches it.
    bool isNative = false;

    bool operator==(const ApplicationWindow&) const = default;
};

// Safe to call from every thread. Without a desktop there is no window.
namespace ApplicationWindows {

// The one that the user works in; nothing where only the desktop has the focus, which Wayland doesn't tell from a
// native window.
std::optional<ApplicationWindow> active();
// The same for the main thread, as it waits for no disk. An application that was just installed may still go by the
// name that its window gives itself, until that window is identified.
std::optional<ApplicationWindow> activeAtOnce();
ApplicationWindow identified(const ApplicationWindow& window);
// A window of the program that holds the clipboard, since the user may have gone on to another by the time we look. The
// active one where that program has none, as on the command line.
std::optional<ApplicationWindow> sourceOfClipboard();

// Those that people work in, and no panels or menus: from the top to the bottom, minimized ones among them.
QList<ApplicationWindow> all();
// The front one of a running application, with or without ".desktop" in its identifier.
std::optional<ApplicationWindow> ofApplication(const QString& identifier);
// As its frame shows it; empty when it has none.
QString title(const ApplicationWindow& window);
// The one with the wallpaper and the icons, which has the keyboard where no other window has it.
bool isWallpaper(const ApplicationWindow& window);
bool isOnScreen(const ApplicationWindow& window);
bool isOnAnotherWorkspace(const ApplicationWindow& window);
// The one that the user is on. Nothing on Wayland, where X11 doesn't know what else is there.
std::optional<quint32> workspace();
// Whether people could work in any of its windows.
bool isWorkspaceInUse();
// What the window manager makes of it, which hears a moment later that a window has left the screen.
bool countsAsShown(const ApplicationWindow& window);
// Whether it has come to the screen while the other one was there.
bool hasComeSince(const ApplicationWindow& other, const ApplicationWindow& window);
// False also when its number has gone to a window of another program.
bool isOpen(const ApplicationWindow& window);

// Whether that process has any, as the X server knows it.
bool hasAny(qint64 processID);
// The process that opened it, or speaks for it, which a sandbox hides from the window itself; 0 when nobody tells. A
// native window is the one that was in use when the launcher was called.
qint64 processBehind(const ApplicationWindow& window);

// Asks the window manager, which may refuse in silence: look at isActive before relying on it. A native window gets the
// keyboard back by itself, once ours has gone.
void activate(const ApplicationWindow& window);
// For where that would be refused: since the keyboard follows the pointer alone, or nobody has it.
void giveKeyboard(const ApplicationWindow& window);
bool isActive(const ApplicationWindow& window);
// Whether the window manager, such as Sway or dwm, gives the keyboard to new windows, and to none that asks for it.
// When the window in use goes, the one before has it back.
bool isKeyboardForNewOnes();
// The number of the one that has the keyboard, which the X server knows before anybody else does. Nothing between two
// windows, when the server or the window manager keeps it.
std::optional<quint32> withKeyboard();
// Whether one of that window's program has it.
bool isKeyboardHere(const ApplicationWindow& window);

// Leaves alone what no task bar would bring back.
void minimize(const ApplicationWindow& window);

}

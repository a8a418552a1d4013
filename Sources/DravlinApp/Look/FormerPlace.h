#pragma once

#include "Look/Keyboard.h"

class QScreen;

// The one that the pointer is on. None where a Wayland desktop with several displays may keep the pointer's place to
// itself, as it does outside X11 programs.
const QScreen* knownScreenInUse();
// There, the one where the launcher last came up.
const QScreen& screenInUse();
// Its place counts as unknown until it moves: it may have left the X11 program in use, which hears nothing of that.
void doubtPointer();

// Shows the window where it is, in front and with the keyboard. It comes from another workspace, too.
void bringToFront(QWidget& window);
// Whether the place is that window, or a dialog that closes with it: neither a form does, nor a question over one.
bool goesWith(const QWidget* place, const QWidget& window);
// Each time that the user goes on in another program, for as long as the object lives.
void whenUserLeaves(QObject& object, const std::function<void()>& act);

// Where the user was before they came to the launcher: in another program, or in another window of ours. What they pick
// is pasted there, and the keyboard goes back there.
namespace FormerPlace {

void setLauncher(QWidget& launcher);
void look(const Keyboard& keyboard = Keyboard::now()); // whether they are elsewhere by now
const std::optional<ApplicationWindow>& program(); // never ours; none where the user has put it away
std::optional<ApplicationWindow> pasteTarget();
void identify(const ApplicationWindow& program); // once more is known of it
void goBack();

}

// For any other window of ours, before it comes: if it has the keyboard when it hides, that goes back to its owner, or
// else to where the user was. Window managers would choose another, and pass over the launcher.
void returnKeyboardFrom(QWidget& window);

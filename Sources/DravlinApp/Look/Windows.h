#pragma once

class QKeyEvent;
class QWidget;

// How pages, alerts and forms all behave.

// Shows the window in front and with the keyboard. One that was hidden comes to the middle of its owner or, when none
// is to be seen, of the screen that the pointer is on.
void presentWindow(QWidget& window);

// For a key that no control of the window wanted. Return takes the button that has the focus, else the default one,
// Ctrl+Return always the default one, and Escape closes. False for any other key.
bool takeWindowKey(QWidget& window, const QKeyEvent& key);

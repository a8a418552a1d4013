#pragma once

class QWidget;

// Shows the window in front and with the keyboard. One that was hidden comes to the middle of its owner or, when none
// is to be seen, of the screen that the pointer is on.
void presentWindow(QWidget& window);

#pragma once

class QApplication;

// What a finger on the screen does in our windows. A tap is a click. A stroke scrolls what lies below it, and where
// nothing scrolls that way, it is the mouse's: it moves a slider or selects text. Who holds a finger still gets the
// menu of a right click, or else what a resting pointer is told.
void followFingers(QApplication& application);

#pragma once

class QWidget;

// Of the keys that no control of the window wants, Return then takes the button that has the focus or else the default
// one, Ctrl+Return always the default one, and Escape closes. In a field, Return first goes on to a text that is still
// to be written.
void giveWindowKeys(QWidget& window);

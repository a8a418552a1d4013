#pragma once

#include <QWidget>

class QInputMethodEvent;

// What an input method holds until somebody has chosen the right sign, or in Korean until the next syllable begins.
namespace Composing {

// Writes that into the field, before the program changes its text.
void finish(const QWidget& field);

// Some versions of ibus lose it when the user goes on to another program, and after a click hand it over once or twice
// more, to whatever field has the keyboard by now. Every field that takes text passes their events through here.
void correct(QInputMethodEvent& event, const QWidget& field);

}

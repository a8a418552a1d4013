#pragma once

#include <QWidget>

class QInputMethodEvent;

// What an input method holds until somebody has chosen the right sign, or in Korean until the next syllable begins.
namespace Composing {

// Writes that into the field, before the program changes its text.
void finish(const QWidget& field);

// Some versions of ibus then hand it over once more, as after a click, and to whatever field has the keyboard by now.
// Tells whether this event does. Every field that takes text asks here first.
bool isWrittenAlready(const QInputMethodEvent& event);

}

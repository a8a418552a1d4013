#pragma once

#include "Look/Label.h"

// What became of something. A screen reader speaks it as soon as it comes into sight or changes there, wherever the
// keyboard is.
class SpokenLabel : public Label {
public:
    explicit SpokenLabel(Kind kind);

    // With nothing to say it is hidden.
    void say(const QString& text);
};

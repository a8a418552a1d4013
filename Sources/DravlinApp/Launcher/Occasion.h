#pragma once

#include <QString>

#include <stop_token>

// What the user was about in the launcher when they asked for something.
struct Occasion {
    std::stop_token end;
    QString query;

    // They have closed the launcher, called it anew or begun another text. Letters that only follow the text don't
    // count: they were meant for the window that is to come. Any thread may ask.
    bool isOver() const { return end.stop_requested(); }
};

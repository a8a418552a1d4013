#pragma once

#include "Desktop/ApplicationWindows.h"

#include <QPointer>
#include <QWidget>

// Who has the keyboard, or is about to get it. Qt, the X server and the window manager hear of it one after the other,
// and can say three things at once. Whoever decides by it asks here, and once for the whole decision.
struct Keyboard {
    static Keyboard now();

    bool isOurs = false;
    QWidget* window = nullptr; // of ours; none for the moment between two of them
    std::optional<ApplicationWindow> program = {}; // another one; none where only the desktop has it

    // Whether who uses that window, which may be null, has gone on to another one, of ours or of any program.
    bool hasLeft(const QWidget* place) const { return window ? window != place : !isOurs; }
    // Whether a program may have taken it from that window by itself, as one does that opens late.
    bool wasTakenFrom(const QWidget& place) const;

    // Gets it from a window of ours that has just closed, whoever has it meanwhile. None once Qt hears that one has it.
    static QPointer<QWidget>& heir();
    // Whether that window, which is hiding, or a dialog of it had it until now.
    static bool wasIn(const QWidget& hiding);
};

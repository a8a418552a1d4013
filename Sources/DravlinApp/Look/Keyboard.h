#pragma once

#include "Desktop/ApplicationWindows.h"

#include <QElapsedTimer>
#include <QPointer>
#include <QWidget>

// Who has the keyboard, or is about to get it. Qt, the X server and the window manager hear of it one after the other,
// and can say three things at once. Whoever decides by it asks here, and once for the whole decision.
struct Keyboard {
    static Keyboard now();

    bool isOurs = false;
    QPointer<QWidget> window = {}; // of ours; none for the moment between two of them
    std::optional<ApplicationWindow> program = {}; // another one; none where only the desktop has it

    // Whether who uses that window, which may be null, has gone on to another one, of ours or of any program.
    bool hasLeft(const QWidget* place) const { return window ? window != place : !isOurs; }
    // Whether a program has taken it by itself, as one does that opens late: its window is newer than that one, which
    // may be null.
    bool wasTakenFrom(const QWidget* place) const;
};

// Where the keyboard goes from a window of ours that has just closed, or to one that was called.
struct KeyboardPromise {
    static KeyboardPromise latest;

    // For a moment it counts as there, whoever has it until the window manager has chosen.
    bool isBelieved() const { return isOpen && !age.hasExpired(1'000); }

    Keyboard keyboard = {};
    ApplicationWindow from = {}; // the window that had it before, and may be none
    bool isToAsk = false; // the window manager, for it
    bool isOpen = false; // neither kept nor given up
    QElapsedTimer age = {};
    std::optional<quint32> brokenBy = {}; // the window that took it sooner than the user would have gone there
};

// One that is to be seen, by its number on the desktop. Null for any other.
QWidget* windowOfOurs(quint32 id);

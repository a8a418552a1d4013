#pragma once

#include <QList>
#include <QRect>
#include <QStringList>

#include <optional>

// Something that stands in a window: what it is called, what is written in it, and where it is.
struct SeenControl {
    enum Role {
        checkBox = 7,
        choice = 11,
        dialog = 16,
        label = 29,
        row = 32,
        menuEntry = 35,
        secretField = 40,
        button = 43,
        field = 61
    };

    int role = 0; // as the accessibility bus numbers them, which knows many more
    QString name;
    bool isEditable = false;
    QString text = {}; // of a field; "yes" of a box that is ticked
    bool isCurrent = false; // has the keyboard, or is the row that Return takes
    QRect place = {}; // on the screen

    bool operator==(const SeenControl&) const = default;
    bool isField() const { return role == field || role == secretField; }
};

// The window of a program that has the keyboard, as somebody sees it. What is scrolled out of sight isn't there.
struct SeenWindow {
    QString title;
    bool isDialog = false; // a form or a question
    QList<SeenControl> controls = {};

    bool operator==(const SeenWindow&) const = default;
    const SeenControl* currentField() const;
    const SeenControl* currentRow() const;
    const SeenControl* named(const QString& name) const;
    const SeenControl* field(const QString& name) const; // also a box to tick, and never its label
};

// Nothing where none of its windows has the keyboard, or where it doesn't answer.
std::optional<SeenWindow> look(qint64 processID);
std::optional<SeenWindow> windowInFront(qint64 processID); // the same without its controls, which takes less time
QStringList titlesOnScreen(qint64 processID); // also of those without the keyboard
bool answers(qint64 processID); // within a second

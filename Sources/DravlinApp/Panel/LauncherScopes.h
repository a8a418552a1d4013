#pragma once

#include <QKeyCombination>
#include <QUtf8StringView>

// A family of results that is one click or one key away.
struct LauncherScope {
    QUtf8StringView title, symbol;
    QKeyCombination keys;
    QUtf8StringView prefix; // of the query
};

// In the order of their buttons.
inline constexpr LauncherScope launcherScopes[] = {
    {"Recent", "clock", Qt::CTRL | Qt::Key_0, ""},
    {"Clipboard", "clipboard", Qt::CTRL | Qt::Key_1, "clip: "},
    {"Apps", "square.grid.2x2", Qt::CTRL | Qt::Key_2, "app: "},
    {"Files", "folder", Qt::CTRL | Qt::Key_3, "file: "},
    {"Quicklinks", "link", Qt::CTRL | Qt::Key_4, "link: "},
    {"Snippets", "text.quote", Qt::CTRL | Qt::Key_5, "snip: "},
    {"Calc", "equal.circle", Qt::CTRL | Qt::Key_6, "calc: "},
    {"Windows", "rectangle.3.group", Qt::CTRL | Qt::Key_7, "window: "},
    {"Notes", "note.text", Qt::CTRL | Qt::Key_8, "note: "},
    {"Settings", "gearshape", Qt::CTRL | Qt::Key_9, "settings: "},
    {"Extensions", "terminal", Qt::CTRL | Qt::SHIFT | Qt::Key_X, "ext: "},
    {"AI", "sparkles", Qt::CTRL | Qt::SHIFT | Qt::Key_A, "ai: "},
    {"Workflows", "point.3.connected.trianglepath.dotted", Qt::CTRL | Qt::SHIFT | Qt::Key_W, "workflow: "},
    {"Calendar", "calendar", Qt::CTRL | Qt::SHIFT | Qt::Key_E, "calendar: "},
    {"Contacts", "person.crop.circle", Qt::CTRL | Qt::SHIFT | Qt::Key_C, "contacts: "},
};

#pragma once

#include <QString>

// Texts are written where they are shown, as people read them on this desktop. These two are for the few that Dravlin
// also reads itself, and therefore keeps in one fixed form.

// Keys as the guide to the shortcuts has them, which are also bound: "⌥⇧K" is "Alt+Shift+K".
QString desktopKeys(const QString& keys);

// The title or subtitle of a built-in command or a setting, which is also searched: "Sleep Mac" is shown as "Sleep",
// and "mac" still finds it.
QString desktopWords(const QString& text);

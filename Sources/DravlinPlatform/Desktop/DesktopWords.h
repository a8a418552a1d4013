#pragma once

#include <QString>

// A text of Dravlin's as people read it on this desktop: "⌘E" is "Ctrl+E", and what the text calls a Mac or its Finder
// gets the name that they know it by. For our own literals alone, before a name or any other text from outside joins
// them, and never for what is stored.
QString desktopWords(const QString& text);

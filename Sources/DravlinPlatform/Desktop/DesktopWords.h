#pragma once

#include <QString>

// A text of Dravlin's as people read it on this desktop: "⌘E" is "Ctrl+E", and what the text calls a Mac or its Finder
// gets the name that they know it by. For drawing alone; whatever the user wrote stays as it is.
QString desktopWords(const QString& text);

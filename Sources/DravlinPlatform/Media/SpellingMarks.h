#pragma once

class QImage;

// GNOME's programs put red dots under misspelt words. The engine takes them for a printed photo, and leaves out the
// lines around them.
void removeSpellingMarks(QImage& picture);

#pragma once

#include <QString>

namespace DesktopAppearance {

// Whether the user chose the dark style or, on KDE and LXQt, dark colours.
bool prefersDark();
// Whether the user needs edges that stand out.
bool prefersHighContrast();
// Calls it from the main thread whenever GNOME, Cinnamon, KDE or LXQt tells that one of these has changed.
void whenChanged(void (*follow)());

// What users set for all programs. Empty, 0 or -1 where nothing is told.
struct Habits {
    QString iconTheme;
    QString font; // its family
    int doubleClickTime = 0; // in milliseconds, as the next
    int cursorBlinkTime = -1; // 0 where it doesn't blink
};
Habits habits();

// By how much the desktop enlarges windows beyond the resolution that it names, which is all that Qt knows. Xfce does.
int additionalScale();

// Whether windows can be seen through. Else what is translucent in them is black.
bool hasCompositor();

}

#pragma once

#include <QString>

namespace DesktopAppearance {

// Whether the user chose the dark style, on desktops that keep this choice apart from their colours.
bool prefersDark();
// Whether the user needs edges that stand out.
bool prefersHighContrast();
// Calls it from the main thread whenever the desktop tells that one of these has changed, as GNOME does.
void whenChanged(void (*follow)());

// Whether the desktop tells its settings to Qt without GTK between them, as KDE and LXQt do.
bool speaksToQt();

// What users of the other desktops set for all programs. Empty or 0 where nothing is told.
struct Habits {
    QString iconTheme;
    QString font; // its family
    int doubleClickTime = 0; // in milliseconds, as the next
    int cursorBlinkTime = 0;
};
Habits habits();

// By how much the desktop enlarges windows beyond the resolution that it names, which is all that Qt knows. Xfce does.
int additionalScale();

// Whether windows can be seen through. Else what is translucent in them is black.
bool hasCompositor();

}

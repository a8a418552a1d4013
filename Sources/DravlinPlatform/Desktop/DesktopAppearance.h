#pragma once

namespace DesktopAppearance {

// Whether the user chose the dark style, on desktops that keep this choice apart from their colours.
bool prefersDark();
// Whether the user needs edges that stand out.
bool prefersHighContrast();

// Whether the desktop tells its settings to Qt without GTK between them, as KDE and LXQt do.
bool speaksToQt();

// By how much the desktop enlarges windows beyond the resolution that it names, which is all that Qt knows. Xfce does.
int additionalScale();

// Whether windows can be seen through. Else what is translucent in them is black.
bool hasCompositor();

}

#pragma once

#include <QString>

// What the user has chosen in Plasma's settings to write with in native programs, as the path of its desktop entry.
// Empty where there is none, and on other desktops.
QString plasmaInputMethod();

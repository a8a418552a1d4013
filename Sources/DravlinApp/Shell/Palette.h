#pragma once

#include "Workspace/WorkspacePreferences.h"

#include <QFont>
#include <QPalette>

// The colours that all windows share: quiet surfaces and one accent. PlaceholderText is for what stands second,
// disabled text for what stands third, AlternateBase for a selected row, and Light for the edge of a button.
enum class ColorScheme { light, dark };

QPalette dravlinPalette(ColorScheme scheme, DravlinAccentPreference accent = DravlinAccentPreference::system);

// The scheme of the desktop, as its own palette shows it.
ColorScheme schemeOf(const QPalette& desktopPalette);

// With the user's choices, where there are some.
QPalette dravlinPalette(const WorkspacePreferences& preferences, ColorScheme desktopScheme);

// Of so many pixels, at 100 %.
QFont fontOfSize(int pixels, QFont::Weight weight = QFont::Normal);

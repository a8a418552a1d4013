#pragma once

#include <QPalette>

// The colours that all windows share: quiet surfaces and one accent.
enum class ColorScheme { light, dark };

QPalette dravlinPalette(ColorScheme scheme);

// The scheme of the desktop, as its own palette shows it.
ColorScheme schemeOf(const QPalette& desktopPalette);

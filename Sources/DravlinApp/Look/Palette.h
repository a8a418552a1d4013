#pragma once

#include "Workspace/WorkspacePreferences.h"

#include <QFont>

// Gives all windows their colours, light or dark as the user or else the desktop wants it now: quiet surfaces and one
// accent. PlaceholderText is for what stands second, disabled text for what stands third, AlternateBase for a selected
// row, and Light for the edge of a button.
void followAppearance(const WorkspacePreferences& preferences);

// Of so many pixels, at 100 %.
QFont fontOfSize(int pixels, QFont::Weight weight = QFont::Normal);

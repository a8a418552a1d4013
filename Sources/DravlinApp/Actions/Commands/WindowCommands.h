#pragma once

#include "Actions/LauncherContext.h"
#include "Windows/WindowLayoutSpec.h"

// Moves the window that the user came from, and leads them back to it.
void runWindowLayout(LauncherContext& launcher, const WindowLayoutSpec& layout);

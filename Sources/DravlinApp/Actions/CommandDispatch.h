#pragma once

#include "Actions/LauncherContext.h"
#include "Launcher/CommandRequest.h"

// Does what the command stands for. One whose service is absent says so.
void performCommand(LauncherContext& launcher, const CommandRequest& request);

// For a key, a button or the tray, which have no text to give it.
void performCommand(LauncherContext& launcher, const CommandID& command);

#pragma once

#include "Actions/LauncherContext.h"
#include "Workspace/LocalNote.h"

// Opens the form of that note, or of a new one, and saves what it gives.
void editNote(LauncherContext& launcher, const std::optional<LocalNote>& note);

#pragma once

#include "Actions/LauncherContext.h"

// A row's way to another application, by a call of Applications/Launch.h.
struct Opening {
    QString resultID; // the row shows meanwhile that it is at work, and a second Return starts nothing
    std::function<void()> launch; // in the background; throws where it can't
    QString notOpened;
};

// The launcher hides once the application is started, unless the user has gone on to something else.
void openElsewhere(LauncherContext& launcher, const Opening& opening);

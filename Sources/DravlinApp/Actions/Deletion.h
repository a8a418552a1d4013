#pragma once

#include "Actions/LauncherContext.h"

// Asks before something goes for good, unless the user has switched such questions off. The title is the question.
void confirmDeletion(
    LauncherContext& launcher, const QString& title, const QString& consequence, const std::function<void()>& remove);

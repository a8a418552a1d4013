#pragma once

#include "Actions/LauncherContext.h"
#include "Launcher/RecordChange.h"

// Asks before something goes for good, unless the user has switched such questions off. The title is the question.
void confirmDeletion(
    LauncherContext& launcher, const QString& title, const QString& consequence, const std::function<void()>& remove);

// The same for one of the user's records, and deletes it. The advice follows what the question says.
void confirmRecordDeletion(LauncherContext& launcher, const QString& title, const QString& name,
    const RecordChange& deletion, const QString& advice = {});

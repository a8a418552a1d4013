#pragma once

#include "Launcher/UnifiedLauncherResult.h"

// Which row is selected: the top one, until the user picks another. That one then stays selected wherever it moves, for
// as long as it is listed.
struct ResultSelection {
    std::optional<QString> resultID;
    bool wasUserMoved = false;

    void keepValid(const QList<UnifiedLauncherResult>& results);
    void move(const QList<UnifiedLauncherResult>& results, int offset);
    // The first row where none is selected; null in an empty list.
    const UnifiedLauncherResult* result(const QList<UnifiedLauncherResult>& results) const;
};

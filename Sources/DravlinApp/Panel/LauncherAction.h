#pragma once

#include "Launcher/UnifiedLauncherResult.h"

class UnifiedLauncherModel;

// What the user can do with a row, by a click, a key or its menu.
enum class LauncherAction {
    primary, // what Return does: paste, open, insert, run
    pastePlainText,
    copy, // the item, the result
    pasteFile,
    revealFile,
    copyFilePath,
    togglePinned,
    toggleFavorite,
    remove
};

// What the user marked a row with.
struct LauncherMarks {
    bool isPinned = false;
    bool isFavorite = false;

    bool operator==(const LauncherMarks&) const = default;
};
LauncherMarks launcherMarks(const UnifiedLauncherResult& result, UnifiedLauncherModel& model);

struct LauncherMenuEntry {
    QString title;
    LauncherAction action;
    bool selectsRow = false; // before it acts, as a click on the row does

    bool operator==(const LauncherMenuEntry&) const = default;
};

// The menu of a row, in groups that lines set apart.
using LauncherMenu = QList<QList<LauncherMenuEntry>>;
LauncherMenu launcherMenu(const UnifiedLauncherResult& result, LauncherMarks marks);

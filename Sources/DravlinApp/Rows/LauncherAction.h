#pragma once

#include <QList>
#include <QString>

// What the user can do with a row, by a click, a key or its menu.
enum class LauncherAction {
    primary, // what Return does: paste, open, insert, run
    pastePlainText,
    copy, // the item, the result
    pasteFile,
    revealFile,
    copyFilePath,
    edit,
    applySetting,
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

struct LauncherMenuEntry {
    QString title;
    LauncherAction action;
    bool selectsRow = false; // before it acts, as a click on the row does
    bool isListed = true; // else its key alone reaches it
    bool isEnabled = true;

    static LauncherMenuEntry primary(const QString& title) { return {title, LauncherAction::primary, true}; }
    bool operator==(const LauncherMenuEntry&) const = default;
};

// All that can be done with a row, in groups that lines set apart. A key acts on the rows that have its action here.
using LauncherMenu = QList<QList<LauncherMenuEntry>>;

#pragma once

#include "Launcher/UnifiedLauncherResult.h"
#include "Rows/LauncherAction.h"

#include <QKeySequence>

class QKeyEvent;

// A key with what is held beside it.
struct KeyChord {
    Qt::Key key;
    Qt::KeyboardModifiers modifiers;

    static KeyChord of(const QKeyEvent& event);
};

// What the launcher's own keys do. They never reach the search field.
namespace LauncherKeys {

struct ShowScope {
    QString prefix; // "file: "

    bool operator==(const ShowScope&) const = default;
};
struct MoveSelection {
    enum class By { row, page };

    int offset;
    By unit = By::row;

    bool operator==(const MoveSelection&) const = default;
};

// Keys that do the same whatever is selected.
using PanelAction = std::variant<ShowScope, MoveSelection, CommandID>;
std::optional<PanelAction> panelAction(const KeyChord& chord);

// Keys that act on the selected row: what they may do, the first choice first, and which of it this row knows.
QList<LauncherAction> rowActions(const KeyChord& chord);
std::optional<LauncherAction> firstKnown(const QList<LauncherAction>& actions, const UnifiedLauncherResult& row);
// Those that do this with the row, for its menu.
QKeySequence keysOf(LauncherAction action, const UnifiedLauncherResult& row);

}

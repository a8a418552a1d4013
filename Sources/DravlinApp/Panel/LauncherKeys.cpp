#include "Panel/LauncherKeys.h"

#include "Desktop/LatinLetter.h"
#include "Panel/LauncherScopes.h"
#include "Rows/LauncherRows.h"

#include <QKeyEvent>

using namespace Qt::StringLiterals;

namespace {

using LauncherKeys::MoveSelection;
using LauncherKeys::PanelAction;

// What must be held and what mustn't. Anything else may be held as well.
struct Binding {
    Qt::Key key;
    Qt::KeyboardModifiers held;
    Qt::KeyboardModifiers notHeld = {};

    bool fits(const KeyChord& chord) const
    {
        return chord.key == key && (chord.modifiers & held) == held && !(chord.modifiers & notHeld);
    }
};

constexpr Qt::KeyboardModifier control = Qt::ControlModifier;
constexpr Qt::KeyboardModifier alt = Qt::AltModifier;
constexpr Qt::KeyboardModifier shift = Qt::ShiftModifier;

const std::pair<Binding, PanelAction> panelKeys[] = {
    {{Qt::Key_E, control, shift}, CommandID{u"launcher.emoji-picker"_s}},
    {{Qt::Key_F, control | alt, shift}, CommandID{u"launcher.add-search-folder"_s}},
    {{Qt::Key_Down, {}}, MoveSelection{+1}},
    {{Qt::Key_Up, {}}, MoveSelection{-1}},
    {{Qt::Key_PageDown, {}}, MoveSelection{+1, MoveSelection::By::page}},
    {{Qt::Key_PageUp, {}}, MoveSelection{-1, MoveSelection::By::page}},
};

// In the order in which they are tried: with Ctrl and Shift held, Return copies what can be copied.
constexpr std::pair<Binding, LauncherAction> rowKeys[] = {
    {{Qt::Key_F, control | shift}, LauncherAction::toggleFavorite},
    {{Qt::Key_P, control | shift}, LauncherAction::togglePinned}, {{Qt::Key_Return, control}, LauncherAction::copy},
    {{Qt::Key_Return, control}, LauncherAction::revealFile}, {{Qt::Key_Return, shift}, LauncherAction::pastePlainText},
    {{Qt::Key_Return, shift}, LauncherAction::pasteFile},
    {{Qt::Key_Delete, control}, LauncherAction::remove}, // Ctrl+Backspace is the search field's: it deletes a word
};

}

KeyChord KeyChord::of(const QKeyEvent& event)
{
    // The digits count by their place on the keyboard, since many layouts have other signs there without Shift.
    constexpr quint32 placeOfOne = 10; // as X11 numbers the keys; the zero comes last
    const quint32 place = event.nativeScanCode() - placeOfOne;
    if (place < 10)
        return {Qt::Key(Qt::Key_0 + (place + 1) % 10), event.modifiers()};
    // With an Arabic, Persian or Thai layout, Shift makes signs of some letters, and Qt then looks for no Latin one.
    const bool isSign = event.key() < Qt::Key_A || (event.key() > Qt::Key_Z && event.key() < Qt::Key_Escape);
    if (isSign && event.modifiers().testFlag(control)) {
        if (const auto letter = latinLetter(event.nativeScanCode()))
            return {*letter, event.modifiers()};
    }
    return {event.key() == Qt::Key_Enter ? Qt::Key_Return : Qt::Key(event.key()), event.modifiers()};
}

std::optional<LauncherKeys::PanelAction> LauncherKeys::panelAction(const KeyChord& chord)
{
    for (const LauncherScope& scope : launcherScopes) {
        if (Binding{scope.keys.key(), scope.keys.keyboardModifiers()}.fits(chord))
            return ShowScope{scope.prefix.toString()};
    }
    for (const auto& [binding, action] : panelKeys) {
        if (binding.fits(chord))
            return action;
    }
    return std::nullopt;
}

QList<LauncherAction> LauncherKeys::rowActions(const KeyChord& chord)
{
    QList<LauncherAction> actions;
    for (const auto& [binding, action] : rowKeys) {
        if (binding.fits(chord))
            actions.append(action);
    }
    return actions;
}

std::optional<LauncherAction> LauncherKeys::firstKnown(
    const QList<LauncherAction>& actions, const UnifiedLauncherResult& row)
{
    QList<LauncherAction> known;
    for (const auto& group : launcherMenu(row, {})) {
        for (const LauncherMenuEntry& entry : group)
            known.append(entry.action);
    }
    for (const LauncherAction action : actions) {
        if (known.contains(action))
            return action;
    }
    return std::nullopt;
}

QKeySequence LauncherKeys::keysOf(LauncherAction action, const UnifiedLauncherResult& row)
{
    if (action == LauncherAction::primary)
        return Qt::Key_Return;
    for (const auto& [binding, bound] : rowKeys) {
        if (bound == action && firstKnown(rowActions({binding.key, binding.held}), row) == action)
            return binding.held | binding.key;
    }
    return {};
}

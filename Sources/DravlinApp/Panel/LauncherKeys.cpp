#include "Panel/LauncherKeys.h"

#include <QKeyEvent>

#include <algorithm>

using namespace Qt::StringLiterals;

namespace {

using LauncherKeys::MoveSelection;
using LauncherKeys::PanelAction;
using LauncherKeys::ShowScope;
using LauncherKeys::Tool;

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
    {{Qt::Key_1, control}, ShowScope{u"clip: "_s}},
    {{Qt::Key_2, control}, ShowScope{u"app: "_s}},
    {{Qt::Key_3, control}, ShowScope{u"file: "_s}},
    {{Qt::Key_4, control}, ShowScope{u"link: "_s}},
    {{Qt::Key_5, control}, ShowScope{u"snip: "_s}},
    {{Qt::Key_6, control}, ShowScope{u"calc: "_s}},
    {{Qt::Key_7, control}, ShowScope{u"window: "_s}},
    {{Qt::Key_8, control}, ShowScope{u"note: "_s}},
    {{Qt::Key_9, control}, ShowScope{u"settings: "_s}},
    {{Qt::Key_0, control}, ShowScope{}},
    {{Qt::Key_A, control | shift}, ShowScope{u"ai: "_s}},
    {{Qt::Key_X, control | shift}, ShowScope{u"ext: "_s}},
    {{Qt::Key_C, control | shift}, ShowScope{u"contacts: "_s}},
    {{Qt::Key_W, control | shift}, ShowScope{u"workflow: "_s}},
    {{Qt::Key_E, control | shift}, ShowScope{u"calendar: "_s}},
    {{Qt::Key_E, control, shift}, Tool::emojiPicker},
    {{Qt::Key_F, control | alt, shift}, Tool::searchFolders},
    {{Qt::Key_Down, {}}, MoveSelection{+1}},
    {{Qt::Key_Up, {}}, MoveSelection{-1}},
};

// In the order in which they are tried: with Ctrl and Shift held, Return copies what can be copied.
constexpr std::pair<Binding, LauncherAction> rowKeys[] = {
    {{Qt::Key_F, control | shift}, LauncherAction::toggleFavorite},
    {{Qt::Key_P, control | shift}, LauncherAction::togglePinned},
    {{Qt::Key_Return, control}, LauncherAction::copy},
    {{Qt::Key_Return, control}, LauncherAction::revealFile},
    {{Qt::Key_Return, shift}, LauncherAction::pastePlainText},
    {{Qt::Key_Return, shift}, LauncherAction::pasteFile},
    {{Qt::Key_Backspace, control}, LauncherAction::remove},
};

using enum LauncherAction;

struct ActionsOf {
    using Actions = QList<LauncherAction>;

    Actions operator()(const StoredClipboardItem&) const
    {
        return {copy, pastePlainText, togglePinned, toggleFavorite, remove};
    }
    Actions operator()(const ApplicationSearchMatch&) const { return {togglePinned, toggleFavorite}; }
    Actions operator()(const FileSearchMatch&) const { return {revealFile, pasteFile, togglePinned, toggleFavorite}; }
    Actions operator()(const CalculationResult&) const { return {copy}; }
    Actions operator()(const DeveloperUtilityResult&) const { return {copy}; }
    Actions operator()(const CommandDescriptor&) const { return {}; }
};

}

KeyChord KeyChord::of(const QKeyEvent& event)
{
    // The digits count by their place on the keyboard, since many layouts have other signs there without Shift.
    constexpr quint32 placeOfOne = 10; // as X11 numbers the keys; the zero comes last
    const quint32 place = event.nativeScanCode() - placeOfOne;
    if (place < 10)
        return {Qt::Key(Qt::Key_0 + (place + 1) % 10), event.modifiers()};
    return {event.key() == Qt::Key_Enter ? Qt::Key_Return : Qt::Key(event.key()), event.modifiers()};
}

std::optional<LauncherKeys::PanelAction> LauncherKeys::panelAction(const KeyChord& chord)
{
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
    const auto known = std::visit(ActionsOf(), row.found);
    const auto found = std::find_if(
        actions.begin(), actions.end(), [&known](LauncherAction action) { return known.contains(action); });
    return found == actions.end() ? std::nullopt : std::optional(*found);
}

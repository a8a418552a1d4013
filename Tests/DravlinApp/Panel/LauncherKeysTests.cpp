#include "Panel/LauncherKeys.h"

#include "Commands/DravlinShortcutCatalog.h"
#include "Desktop/DesktopWords.h"
#include "Support/Testing.h"

#include <QKeyEvent>

using namespace Qt::StringLiterals;
using namespace LauncherKeys;

namespace {

constexpr Qt::KeyboardModifier control = Qt::ControlModifier;
constexpr Qt::KeyboardModifier shift = Qt::ShiftModifier;
constexpr Qt::KeyboardModifier alt = Qt::AltModifier;

}

TEST(LauncherKeysTests, openScopesAndToolsAndMoveTheSelection)
{
    const struct {
        KeyChord chord;
        std::optional<PanelAction> action;
    } cases[] = {
        {{Qt::Key_1, control}, ShowScope{u"clip: "_s}},
        {{Qt::Key_1, control | shift}, ShowScope{u"clip: "_s}},
        {{Qt::Key_9, control}, ShowScope{u"settings: "_s}},
        {{Qt::Key_0, control}, ShowScope{}},
        {{Qt::Key_1, {}}, std::nullopt},
        {{Qt::Key_A, control | shift}, ShowScope{u"ai: "_s}},
        {{Qt::Key_C, control | shift}, ShowScope{u"contacts: "_s}},
        {{Qt::Key_A, control}, std::nullopt}, // the search field's own
        {{Qt::Key_C, control}, std::nullopt},
        {{Qt::Key_X, control}, std::nullopt},
        {{Qt::Key_V, control}, std::nullopt},
        {{Qt::Key_E, control}, CommandID{u"launcher.emoji-picker"_s}},
        {{Qt::Key_E, control | shift}, ShowScope{u"calendar: "_s}},
        {{Qt::Key_F, control | alt}, CommandID{u"launcher.add-search-folder"_s}},
        {{Qt::Key_F, control | alt | shift}, std::nullopt}, // marks the row as a favourite
        {{Qt::Key_Down, {}}, MoveSelection{1}},
        {{Qt::Key_Up, control | shift}, MoveSelection{-1}},
        {{Qt::Key_PageDown, {}}, MoveSelection{1, MoveSelection::By::page}},
        {{Qt::Key_Return, {}}, std::nullopt},
        {{Qt::Key_Escape, {}}, std::nullopt},
    };
    for (const auto& [chord, action] : cases)
        EXPECT_EQ(panelAction(chord), action) << chord.key << " with " << chord.modifiers;
}

TEST(LauncherKeysTests, doWithARowWhatItsKindAllows)
{
    using enum LauncherAction;
    const UnifiedLauncherResult clipboard{StoredClipboardItem()};
    const UnifiedLauncherResult application{ApplicationSearchMatch()};
    const UnifiedLauncherResult file{FileSearchMatch()};
    const UnifiedLauncherResult calculation{CalculationResult()};
    const UnifiedLauncherResult command{CommandRequest()};
    const struct {
        KeyChord chord;
        UnifiedLauncherResult row;
        std::optional<LauncherAction> action;
    } cases[] = {
        {{Qt::Key_Return, control}, clipboard, LauncherAction::copy},
        {{Qt::Key_Return, shift}, clipboard, pastePlainText},
        {{Qt::Key_Return, control | shift}, clipboard, LauncherAction::copy},
        {{Qt::Key_Return, {}}, clipboard, std::nullopt}, // the search field runs the row
        {{Qt::Key_Return, control}, file, revealFile},
        {{Qt::Key_Return, shift}, file, pasteFile},
        {{Qt::Key_Return, control}, calculation, LauncherAction::copy},
        {{Qt::Key_Return, shift}, calculation, std::nullopt},
        {{Qt::Key_Return, control | shift}, application, std::nullopt},
        {{Qt::Key_F, control | shift}, application, toggleFavorite},
        {{Qt::Key_F, control | shift | alt}, file, toggleFavorite},
        {{Qt::Key_F, control | shift}, command, std::nullopt},
        {{Qt::Key_P, control | shift}, file, togglePinned},
        {{Qt::Key_P, control}, file, std::nullopt},
        {{Qt::Key_P, control | shift}, calculation, std::nullopt},
        {{Qt::Key_Delete, control}, clipboard, LauncherAction::remove},
        {{Qt::Key_Backspace, control}, clipboard, std::nullopt},
        {{Qt::Key_Delete, {}}, clipboard, std::nullopt},
        {{Qt::Key_Delete, control}, calculation, std::nullopt},
    };
    for (const auto& [chord, row, action] : cases) {
        EXPECT_EQ(firstKnown(rowActions(chord), row), action)
            << chord.key << " with " << chord.modifiers << " on " << row.id().toStdString();
    }
}

TEST(LauncherKeysTests, findDigitsByTheirPlaceOnTheKeyboard)
{
    const struct {
        int key;
        quint32 place; // as X11 numbers the keys
        Qt::Key counts;
    } cases[] = {
        {Qt::Key_1, 10, Qt::Key_1}, {Qt::Key_Ampersand, 10, Qt::Key_1}, // French
        {Qt::Key_Agrave, 19, Qt::Key_0}, {Qt::Key_A, 38, Qt::Key_A},
        {Qt::Key_Enter, 104, Qt::Key_Return}, // of the number pad
    };
    for (const auto& [key, place, counts] : cases)
        EXPECT_EQ(KeyChord::of(QKeyEvent(QEvent::KeyPress, key, control, place, 0, 0)).key, counts);
}

TEST(LauncherKeysTests, doWhatTheGuideSays)
{
    using enum DravlinShortcutDescriptor::Scope;
    const QStringList ofTheWindow = {u"action.primary"_s, u"action.close"_s};
    for (const auto scope : {launcher, actions}) {
        for (const DravlinShortcutDescriptor& shortcut : DravlinShortcutCatalog::descriptors(scope)) {
            if (ofTheWindow.contains(shortcut.id))
                continue;
            const QKeyCombination keys = QKeySequence(desktopKeys(shortcut.keys))[0];
            const KeyChord chord{keys.key(), keys.keyboardModifiers()};
            const auto action = panelAction(chord);
            if (!shortcut.command.rawValue.isEmpty())
                EXPECT_EQ(action, PanelAction(shortcut.command)) << shortcut.id.toStdString();
            else if (scope == launcher)
                EXPECT_TRUE(action && std::holds_alternative<ShowScope>(*action)) << shortcut.id.toStdString();
            else
                EXPECT_FALSE(rowActions(chord).isEmpty()) << shortcut.id.toStdString();
        }
    }
}

#include "Panel/LauncherPanelController.h"

#include "Base/Overloaded.h"
#include "Commands/BuiltinCommands.h"
#include "Integrations/AccessibilityAutoPasteService.h"
#include "Panel/LauncherKeys.h"
#include "Panel/LauncherView.h"
#include "Panel/SearchFolderDialog.h"

#include <QApplication>
#include <QKeyEvent>
#include <QLineEdit>
#include <QWindow>

using namespace Qt::StringLiterals;

LauncherPanelController::LauncherPanelController(
    std::shared_ptr<ClipboardStorage> storage, const WorkspacePreferences& preferences)
    : m_model(std::move(storage), BuiltinCommands::prototype(), preferences), m_actions(m_model), m_panel(m_model)
{
    const LauncherView& view = m_panel.view();
    connect(&view, &LauncherView::actionRequested, this, &LauncherPanelController::perform);
    connect(&view, &LauncherView::emojiPickerRequested, this, &LauncherPanelController::openEmojiPicker);
    connect(&view, &LauncherView::searchFolderRequested, this, &LauncherPanelController::chooseSearchFolders);
    connect(&view, &LauncherView::searchLocationsRequested, this,
        [this] { performCommand({u"launcher.manage-search-locations"_s}); });
    connect(&view, &LauncherView::dismissRequested, this, &LauncherPanelController::dismiss);
    connect(&m_actions, &ResultActions::hideRequested, &m_panel, &QWidget::hide);
    connect(&m_actions, &ResultActions::dismissRequested, this, &LauncherPanelController::dismiss);
    connect(&m_actions, &ResultActions::commandRequested, this, &LauncherPanelController::performCommand);

    view.searchField().installEventFilter(this);
    m_panel.winId(); // makes the window, through which all of its keys come
    m_panel.windowHandle()->installEventFilter(this);
}

void LauncherPanelController::show()
{
    rememberActiveWindow();
    m_isComposing = false;
    m_model.resetForPresentation();
    m_panel.present();
}

void LauncherPanelController::dismiss()
{
    rememberActiveWindow(); // with the panel open, the user may have gone elsewhere
    m_panel.hide();
    if (!m_previousWindow)
        return;
    try {
        ApplicationWindows::activate(*m_previousWindow);
    } catch (const Error<DesktopError>& error) {
        qWarning("The keyboard didn't go back: %s", error.what());
    }
}

void LauncherPanelController::toggle()
{
    if (m_panel.isVisible())
        dismiss();
    else
        show();
}

void LauncherPanelController::say(const QString& message)
{
    if (!m_panel.isVisible())
        show();
    m_model.setStatusMessage(message);
}

void LauncherPanelController::rememberActiveWindow()
{
    const auto window = ApplicationWindows::active();
    if (window && window->processID != QCoreApplication::applicationPid())
        m_previousWindow = window;
}

// Keys that are typed into the panel come here before the search field gets them. Those of dialogs go to windows of
// their own.
bool LauncherPanelController::eventFilter(QObject* watched, QEvent* event)
{
    if (event->type() == QEvent::InputMethod)
        m_isComposing = !static_cast<const QInputMethodEvent*>(event)->preeditString().isEmpty();
    const bool isOurs = event->type() == QEvent::KeyPress && watched == m_panel.windowHandle() && !m_isComposing
        && !QApplication::activePopupWidget(); // an open menu moves by the same keys
    return isOurs && press(KeyChord::of(*static_cast<const QKeyEvent*>(event)));
}

bool LauncherPanelController::press(const KeyChord& chord)
{
    using namespace LauncherKeys;
    if (const auto action = panelAction(chord)) {
        std::visit(Overloaded{
                       [this](const ShowScope& scope) { m_model.setScopePrefix(scope.prefix); },
                       [this](const MoveSelection& move) { moveSelection(move.offset); },
                       [this](Tool tool) { tool == Tool::emojiPicker ? openEmojiPicker() : chooseSearchFolders(); },
                   },
            *action);
        return true;
    }

    const QList<LauncherAction> actions = rowActions(chord);
    if (actions.isEmpty())
        return false;
    // Right after typing, the key waits for the rows of the present text. It is taken then, whatever they are.
    const auto isTaken = std::make_shared<bool>(m_model.isLoading());
    m_model.withSelectedResult([this, actions, isTaken](const UnifiedLauncherResult& row) {
        const auto action = firstKnown(actions, row);
        *isTaken = action.has_value();
        if (action)
            perform(*action, row);
    });
    return *isTaken;
}

void LauncherPanelController::moveSelection(int offset)
{
    const auto before = m_model.selectedResultID();
    m_model.moveSelection(offset);
    if (offset > 0 && m_model.selectedResultID() == before) // below the last row stands "Load More"
        m_model.loadMore();
}

void LauncherPanelController::perform(LauncherAction action, const UnifiedLauncherResult& row)
{
    // Where there is no window to paste into, nothing is typed, least of all into our own.
    m_actions.perform(action, row, m_previousWindow.value_or(ApplicationWindow()));
}

void LauncherPanelController::openEmojiPicker()
{
    using Outcome = AccessibilityAutoPasteService::Outcome;
    const auto work = [target = m_previousWindow](
                          std::stop_token) { return AccessibilityAutoPasteService::openCharacterViewer(target); };
    const auto report = [this](std::future<Outcome> opened) {
        const Outcome outcome = opened.get();
        if (outcome == Outcome::success)
            return m_panel.hide();
        m_panel.present(); // the other window may have got the keyboard already
        m_model.setStatusMessage(outcome == Outcome::notTrusted
                ? u"Allow Accessibility once, or use ⌃⌘Space / Fn-E directly in any app."_s
                : u"Could not open Emoji & Symbols. Use ⌃⌘Space / Fn-E directly in the target app."_s);
    };
    Background::run(this, Background::Kind::longWait, work, report).letFinish();
}

void LauncherPanelController::chooseSearchFolders()
{
    auto* const dialog = new SearchFolderDialog(&m_panel);
    connect(dialog, &QDialog::accepted, this, [this, dialog] { m_model.addFileSearchRoots(dialog->selectedFiles()); });
    dialog->open();
}

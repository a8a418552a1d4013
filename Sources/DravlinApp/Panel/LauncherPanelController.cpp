#include "Panel/LauncherPanelController.h"

#include "Actions/CommandDispatch.h"
#include "Actions/Delivery.h"
#include "Base/Overloaded.h"
#include "Desktop/FocusedText.h"
#include "Desktop/Overview.h"
#include "Desktop/OwnWindows.h"
#include "Look/Form.h"
#include "Look/Repeats.h"
#include "Look/Style/Palette.h"
#include "Look/Windows.h"
#include "Panel/LauncherKeys.h"
#include "Panel/LauncherView.h"
#include "Queries/LauncherSources.h"
#include "Rows/LauncherRows.h"
#include "Wayland/WaylandDesktop.h"
#include "Workspace/WorkspacePreferences.h"

#include <QApplication>
#include <QKeyEvent>
#include <QWindow>

LauncherPanelController::LauncherPanelController(const LauncherServices& services)
    : m_model(services, launcherSources), m_panel(m_model)
{
    const LauncherView& view = m_panel.view();
    connect(&view, &LauncherView::actionRequested, this, &LauncherPanelController::act);
    connect(&view, &LauncherView::commandRequested, this,
        [this](const CommandID& command) { performCommand(*this, command); });
    connect(&view, &LauncherView::dismissRequested, this, &LauncherPanelController::dismiss);
    connect(&m_model, &UnifiedLauncherModel::showRequested, this, &LauncherPanelController::show);
    connect(&m_model, &UnifiedLauncherModel::hideRequested, this, &LauncherPanelController::hide);
    connect(&m_model, &UnifiedLauncherModel::returnRequested, this, &LauncherPanelController::dismiss);
    connect(&m_model, &UnifiedLauncherModel::keyboardRequested, &m_panel, &LauncherPanel::present);

    whenUserLeaves(*this, [this] { // and comes back by a click
        const auto formerWorkspace = std::exchange(m_workspace, ApplicationWindows::workspace());
        const bool isForGood = !isOurs(FormerPlace::pasteTarget()); // and not for a message that came by itself
        const QList<Form*> forms = m_panel.findChildren<Form*>();
        if (isForGood && !isOnTop(m_panel) && std::ranges::any_of(forms, &QWidget::isVisible))
            hide(); // from the form they go back to the other program, and not to the launcher
        else if (m_panel.isVisible() && m_workspace != formerWorkspace && !ApplicationWindows::isWorkspaceInUse())
            bringToFront(m_panel); // it came along, and Xfce's window manager and KWin give nobody else the keyboard
        else if (m_panel.isVisible())
            identifyPreviousWindow();
    });

    view.searchField().installEventFilter(this);
    FormerPlace::setLauncher(m_panel);
    m_panel.winId(); // makes the window, through which all of its keys come
    m_panel.windowHandle()->installEventFilter(this);
    standAlone(desktopWindow(m_panel));
}

void LauncherPanelController::comeOutOfOverview()
{
    m_leavingOverview = Background::run(
        this, Background::Kind::longWait, [](std::stop_token) { return leaveOverview(); },
        [this](std::future<bool> hasLeft) {
            if (hasLeft.get() && m_panel.isVisible())
                bringToFront(m_panel); // GNOME may have given the keyboard to nobody
        });
}

void LauncherPanelController::answer(LauncherCall call)
{
    const Keyboard keyboard = Keyboard::now();
    const LauncherAnswer due = answerTo(call, m_panel.momentOf(keyboard));
    if (due == LauncherAnswer::goBack)
        return dismiss();
    comeOutOfOverview();
    if (due == LauncherAnswer::stay)
        return;
    if (keyboard.window != &m_panel)
        FocusedText::remember();
    FormerPlace::look(keyboard);
    if (due == LauncherAnswer::goToQuestion) {
        QDialog* const question = m_panel.openQuestion();
        identifyPreviousWindow();
        question->setAttribute(Qt::WA_ShowWithoutActivating, false);
        return presentWindow(*question);
    }
    if (isWaylandDesktop() && keyboard.hasLeft(&m_panel)) {
        doubtPointer();
        if (m_panel.screen() != knownScreenInUse())
            m_panel.hide(); // the desktop then brings it where they are
    }
    m_isComposing = false;
    const auto target = whereToPaste(*this);
    m_model.resetForPresentation(target ? std::optional(target->applicationIdentifier) : std::nullopt);
    m_panel.present();
    m_workspace = ApplicationWindows::workspace();
    identifyPreviousWindow();
    Q_EMIT shown();
}

void LauncherPanelController::identifyPreviousWindow()
{
    if (!previousWindow())
        return;
    m_identifying = Background::run(
        this, Background::Kind::longWait,
        [window = *previousWindow()](std::stop_token) { return ApplicationWindows::identified(window); },
        [this](std::future<ApplicationWindow> identified) {
            FormerPlace::identify(identified.get());
            if (const auto target = whereToPaste(*this))
                m_model.setTargetBundleIdentifier(target->applicationIdentifier);
        });
}

void LauncherPanelController::hide()
{
    if (!m_panel.isAsking()) // else the user has gone on, and the question would close
        m_panel.hide();
}

void LauncherPanelController::dismiss()
{
    FormerPlace::look(); // with the panel open, the user may have gone elsewhere
    m_panel.hide();
    FormerPlace::goBack();
}

void LauncherPanelController::toggle()
{
    allowRepeats(); // of the key before this one
    answer(LauncherCall::altSpace);
}

void LauncherPanelController::prepareForDedicatedToolWindow()
{
    followAppearance(m_model.workspacePreferences()); // the desktop may have turned dark since the last time
    FormerPlace::look();
    if (m_panel.isVisible() && m_model.workspacePreferences().hideLauncherWhenOpeningToolWindows)
        dismiss();
    makeWay();
}

// Keys that are typed into the panel come here before the search field gets them. Those of dialogs go to windows of
// their own.
bool LauncherPanelController::eventFilter(QObject* watched, QEvent* event)
{
    if (event->type() == QEvent::InputMethod)
        m_isComposing = !static_cast<const QInputMethodEvent*>(event)->preeditString().isEmpty();
    // Some input methods, such as Korean ones, take each key and hand it back to the field itself, maybe after the
    // panel has hidden. Then it does nothing.
    const bool isHandedBack = watched == &m_panel.view().searchField() && !event->spontaneous();
    const bool isOurs = event->type() == QEvent::KeyPress && (watched == m_panel.windowHandle() || isHandedBack)
        && !m_isComposing && !QApplication::activePopupWidget(); // an open menu moves by the same keys
    return isOurs && (!m_panel.isVisible() || press(KeyChord::of(*static_cast<const QKeyEvent*>(event))));
}

bool LauncherPanelController::press(const KeyChord& chord)
{
    using namespace LauncherKeys;
    if (const auto action = panelAction(chord)) {
        std::visit(Overloaded{
                       [this](const ShowScope& scope) { m_model.setScopePrefix(scope.prefix); },
                       [this](const MoveSelection& move) {
                           const bool isPage = move.unit == MoveSelection::By::page;
                           moveSelection(move.offset * (isPage ? m_panel.view().rowsOnPage() : 1));
                       },
                       [this](const CommandID& command) { performCommand(*this, command); },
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
            act(*action, row);
    });
    return *isTaken;
}

void LauncherPanelController::act(LauncherAction action, const UnifiedLauncherResult& row)
{
    dropRepeats();
    performAction(action, row, *this);
}

void LauncherPanelController::moveSelection(int offset)
{
    m_panel.view().searchField().setFocus(); // Return now means the row, not the button that had the keyboard
    const auto before = m_model.selectedResultID();
    m_model.moveSelection(offset);
    if (offset > 0 && m_model.selectedResultID() == before) // below the last row stands "Load More"
        m_model.loadMore();
}

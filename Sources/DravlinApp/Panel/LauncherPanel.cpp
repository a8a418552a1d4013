#include "Panel/LauncherPanel.h"

#include "Desktop/ApplicationWindows.h"
#include "Desktop/OwnWindows.h"
#include "Launcher/UnifiedLauncherModel.h"
#include "Look/AccessibleRole.h"
#include "Look/Dialog.h"
#include "Look/Form.h"
#include "Look/FormerPlace.h"
#include "Look/Style/Palette.h"
#include "Look/Style/Surface.h"
#include "Look/Windows.h"
#include "Panel/LauncherView.h"
#include "System/CurrentDesktop.h"
#include "System/UnusedMemory.h"
#include "Wayland/Compositor.h"
#include "Wayland/WaylandDesktop.h"
#include "Workspace/WorkspacePreferences.h"

#include <QGuiApplication>
#include <QLibraryInfo>
#include <QMoveEvent>
#include <QScreen>
#include <QVBoxLayout>
#include <QVersionNumber>
#include <QWindow>

#include <algorithm>

using namespace Qt::StringLiterals;

namespace {

constexpr QSize fullSize(900, 560); // some screens have less to spare, above all enlarged ones

}

LauncherPanel::LauncherPanel(UnifiedLauncherModel& model)
    : QWidget(nullptr, Qt::Tool | Qt::FramelessWindowHint | Qt::WindowStaysOnTopHint), m_model(model),
      m_view(new LauncherView(model))
{
    setAccessibleRole(*this, QAccessible::Window); // else GNOME's magnifier doesn't follow the keyboard in it
    setWindowTitle(u"Dravlin"_s);
    setFixedSize(fullSize);
    setAttribute(Qt::WA_TranslucentBackground);
    auto* layout = new QVBoxLayout(this);
    layout->setContentsMargins(0, 0, 0, 0);
    layout->addWidget(m_view);

    followPreferences();
    connect(&model, &UnifiedLauncherModel::preferencesChanged, this, &LauncherPanel::followPreferences);
    // Some window managers leave it where the unplugged display was, and it has no title to drag it back by.
    // While Qt tells of that, it may still count the display.
    connect(qGuiApp, &QGuiApplication::screenRemoved, this, &LauncherPanel::center, Qt::QueuedConnection);
}

void LauncherPanel::followPreferences()
{
    followAppearance(m_model.workspacePreferences());
    setWindowOpacity(m_model.workspacePreferences().launcherOpacity);
}

void LauncherPanel::center()
{
    if (isWaylandDesktop())
        return letDesktopPlace();
    const QRect room = availableGeometry(screenInUse());
    setFixedSize(fullSize.boundedTo(room.size()));
    move(room.center() - rect().center());
    roundCorners(*this);
}

// Only a Wayland desktop itself knows on which of its displays the pointer is. It brings a window there that
// asks for no place. Qt asks for one each time once it has been told any.
void LauncherPanel::letDesktopPlace()
{
    QSize size = fullSize;
    for (const QScreen* const screen : QGuiApplication::screens())
        size = size.boundedTo(availableGeometry(*screen).size());
    setFixedSize(size);
    roundCorners(*this);
    // GNOME places no tool windows. KDE does, and keeps no splash screens in front.
    if (isDesktop("GNOME"_L1)) {
        windowHandle()->setFlags(windowHandle()->flags() | Qt::SplashScreen);
        windowHandle()->installEventFilter(this);
    }
}

// GNOME 43 forgets how opaque a window is to be if it hears of that before XWayland has handed the window over.
bool LauncherPanel::eventFilter(QObject*, QEvent* event)
{
    const auto tellAgain = [this](std::future<void>) {
        windowHandle()->setOpacity(1); // else Qt would find nothing new
        setWindowOpacity(m_model.workspacePreferences().launcherOpacity);
    };
    if (event->type() == QEvent::Expose)
        Background::run(
            this, Background::Kind::longWait, [](std::stop_token) { Wayland::awaitCompositor(); }, tellAgain)
            .letFinish();
    return false;
}

// GNOME may put it beside the program in use, and KDE wherever it is told to open windows, or beside the middle where
// it would cover a window there.
void LauncherPanel::moveToMiddle(const QScreen& screen)
{
    moveOnce(*this, screen, availableGeometry(screen).center() - rect().center());
}

void LauncherPanel::present()
{
    followPreferences(); // the desktop may have turned dark since the last time
    if (renewAfterMakingWay(*this))
        standAlone(desktopWindow(*this));
    center();
    m_view->searchField().setFocus();
    const bool isPlacedByDesktop = isWaylandDesktop() && !isVisible();
    const QScreen* const known = isPlacedByDesktop ? knownScreenInUse() : nullptr;
    m_isToFindMiddle = isPlacedByDesktop && !known;
    if (isPlacedByDesktop && QLibraryInfo::version() >= QVersionNumber(6, 9)) // older ones ask for no place
        showUnplaced(*windowHandle(), [this] { show(); });
    bringToFront(*this);
    if (known)
        moveToMiddle(*known);
    try {
        showBesideApplications(desktopWindow(*this));
    } catch (const Error<DesktopError>& error) {
        qWarning("The launcher may show up among applications: %s", error.what());
    }
}

LauncherMoment LauncherPanel::momentOf(const Keyboard& keyboard) const
{
    using enum LauncherMoment::Keyboard;
    using enum LauncherMoment::Question;
    const bool isInDialog = findChildren<QDialog*>().contains(keyboard.window) && isInSight(*keyboard.window);
    // On a Wayland desktop, nobody knows which ones have come late.
    const bool isLate = keyboard.program
        && (isWaylandDesktop() || keyboard.wasTakenFrom(this)
            || keyboard.program->id == KeyboardPromise::latest.brokenBy);
    return {
        keyboard.window == this ? launcher
            : isInDialog        ? dialog
            : isLate            ? lateProgram
                                : elsewhere,
        keyboard.window == this || isOnTop(*this),
        isAsking()           ? bound
            : openQuestion() ? loose
                             : none,
    };
}

QDialog* LauncherPanel::openQuestion() const
{
    QList<QDialog*> questions = findChildren<QDialog*>(Qt::FindDirectChildrenOnly);
    questions.removeIf([](const QDialog* dialog) { return !dialog->isVisible() || qobject_cast<const Form*>(dialog); });
    std::ranges::stable_partition(questions, [this](const QDialog* dialog) { return !goesWith(dialog, *this); });
    return questions.isEmpty() ? nullptr : questions.last();
}

bool LauncherPanel::isAsking() const { return isVisible() && goesWith(openQuestion(), *this); }

void LauncherPanel::moveEvent(QMoveEvent* event)
{
    if (const QScreen* const chosen = QGuiApplication::screenAt(event->pos() + rect().center());
        chosen && std::exchange(m_isToFindMiddle, false))
        moveToMiddle(*chosen);
    QWidget::moveEvent(event);
}

void LauncherPanel::changeEvent(QEvent* event)
{
    // Over a full screen, i3 cuts it to where it would lie below a title bar, until it hears of its outline once more.
    if (event->type() == QEvent::ActivationChange && isActiveWindow() && !isWaylandDesktop())
        windowHandle()->setMask(mask());
    QWidget::changeEvent(event);
}

void LauncherPanel::showEvent(QShowEvent* event)
{
    m_model.setSeen(true);
    QWidget::showEvent(event);
}

void LauncherPanel::hideEvent(QHideEvent* event)
{
    // Neither a key that still waits for its row nor a question about one makes sense without the launcher.
    m_model.setSeen(false);
    for (QDialog* const dialog : findChildren<QDialog*>(Qt::FindDirectChildrenOnly)) {
        if (goesWith(dialog, *this))
            dialog->reject();
    }
    Background::run(this, Background::Kind::longWait, [](std::stop_token) { giveBackUnusedMemory(); }).letFinish();
    QWidget::hideEvent(event);
}

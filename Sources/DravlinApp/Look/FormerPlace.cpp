// How the keyboard moves:
//
// - Whoever leaves one of our windows goes back to where they were before it, and what they pick in the launcher is
//   pasted there. A question leads back to its owner, and takes no paste.
// - They were in each window of ours that had the keyboard, however they came there, until they went on to another
//   program. Then they were there alone.
// - A window that comes up while the launcher is open, such as a message, has come by itself. They were there only once
//   they call the launcher from it. Once it has gone, they go on in the launcher if they were there.
// - Whoever goes to a window of ours that the launcher covers wants to see it, and the launcher closes.
// - Whoever goes from such a window to another workspace leaves the launcher behind it, too, and that closes.
// - Nobody is led to what is out of sight by then.
// - Between two windows of ours, the window manager may let another program have the keyboard. Nobody was there.
// - The window manager chooses who gets the keyboard of a window that has gone. So it is given back right after that,
//   unless the user clicks elsewhere or another window of ours comes.

#include "Look/FormerPlace.h"

#include "Desktop/OwnWindows.h"
#include "Desktop/Pointer.h"
#include "Desktop/WindowChanges.h"
#include "Look/Alert.h"
#include "Look/Windows.h"
#include "System/CurrentDesktop.h"
#include "Wayland/WaylandDesktop.h"

#include <QApplication>
#include <QEvent>
#include <QFileInfo>
#include <QScreen>
#include <QTimer>
#include <QWindow>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

namespace {

// The window that a dialog closes with, or null.
QWidget* ownerOf(const QWidget& window)
{
    const auto* const dialog = qobject_cast<const Dialog*>(&window);
    return dialog && dialog->outlastsOwner() ? nullptr : window.parentWidget();
}

// The window, which may be null, or else the dialog that keeps the keys from it.
QWidget* takingKeys(QWidget* window)
{
    const auto dialogs = window ? window->findChildren<QDialog*>(Qt::FindDirectChildrenOnly) : QList<QDialog*>();
    const auto modal =
        std::ranges::find_if(dialogs, [](QDialog* dialog) { return isSeen(dialog) && dialog->isModal(); });
    return modal == dialogs.end() ? window : takingKeys(*modal);
}

bool isBelowDialog(quint32 id)
{
    QWidget* const window = windowOfOurs(id);
    return takingKeys(window) != window && window != QApplication::activeWindow();
}

// Qt 6.5 advises against it, and has nothing else that works without an answer from the window manager.
QT_WARNING_PUSH
QT_WARNING_DISABLE_DEPRECATED
void countAsActive(QWidget& window) { QApplication::setActiveWindow(&window); }
QT_WARNING_POP

// Names the moment of the last key: some window managers then let a later click into another program win.
void comeForward(QWidget& window)
{
    if (window.isHidden()) // else Qt 6.8 selects all that was typed into a form, and the next letter replaces it
        window.show();
    // Qt hears late that a window which was just hidden has lost the keyboard. One that comes back before that gets the
    // keys, but would count as inactive: it would have no text cursor, and the Menu key would do nothing.
    if (QGuiApplication::focusWindow() == window.windowHandle())
        countAsActive(window);
    if (window.windowFlags().testFlag(Qt::WindowStaysOnTopHint))
        window.windowHandle()->setFlag(Qt::WindowStaysOnTopHint); // it may have made way
    window.raise();
    window.activateWindow(); // Qt holds this back until the window is there, which takes a moment after it was hidden
}

void comeForwardOnWayland(QWidget& window)
{
    comeForward(window);
    // Sway takes the last window of X11 to have it still, though that has hidden since, and so doesn't give it anew.
    if (ApplicationWindows::isKeyboardForNewOnes() && !ApplicationWindows::withKeyboard())
        ApplicationWindows::giveKeyboard(desktopWindow(window));
}

void bringForward(QWidget& window)
{
    if (QGuiApplication::platformName() != u"xcb")
        return comeForward(window);
    try {
        // First, or KWin would take the user to the window instead.
        if (window.isVisible())
            bringHere(desktopWindow(window), onDesktop(window.geometry().topLeft(), *window.screen()));
        comeForward(window);
        // Where nobody has the keyboard, Xfce's window manager takes the window below the pointer for the one that
        // does, and wouldn't give it any.
        if (!isWaylandDesktop() && !ApplicationWindows::withKeyboard())
            ApplicationWindows::giveKeyboard(desktopWindow(window));
        // Some window managers keep the keyboard from windows that open by themselves.
        ApplicationWindows::activate(desktopWindow(window));
    } catch (const Error<DesktopError>& error) {
        qWarning("A window may stay in the background: %s", error.what());
    }
}

// GNOME may show its question whether Dravlin may paste as a dialog of the launcher, and nobody pastes into that.
bool isQuestionAboutUs(const std::optional<ApplicationWindow>& active)
{
    return active && active->windowClass == QCoreApplication::applicationName()
        && QFileInfo(u"/proc/%1/exe"_s.arg(active->processID)).symLinkTarget().contains("/xdg-desktop-portal"_L1);
}

// Where the user was, and the way back there.
class Places : public QObject {
public:
    static Places& visited()
    {
        static Places* const places = new Places;
        return *places;
    }

    std::optional<ApplicationWindow> program;
    QPointer<QWidget> launcher;
    std::optional<QPoint> doubtedPointer; // where X11 took it to be
    QTimer nextLook; // at who has the keyboard, once it is known

    // The latest window of ours that is to be seen and that the user may go back to. None where they were in the other
    // program since.
    QWidget* latestOfOurs(const std::function<bool(const QWidget&)>& mayBe) const
    {
        const auto found = std::ranges::find_if(m_ours, [&](const QPointer<QWidget>& window) {
            return isSeen(window) && mayBe(*window)
                && !ApplicationWindows::isOnAnotherWorkspace(desktopWindow(*window));
        });
        return found == m_ours.end() ? nullptr : found->get();
    }

    // Notes where the user is now.
    void look(const Keyboard& keyboard = Keyboard::now())
    {
        if (keyboard.window) {
            m_ours.removeIf([&](const auto& other) { return !other || other == keyboard.window; });
            m_ours.prepend(keyboard.window);
        } else if (!keyboard.isOurs && !isQuestionAboutUs(keyboard.program)) {
            const bool isStillThere =
                m_ours.isEmpty() && program && keyboard.program && program->id == keyboard.program->id;
            if (!isStillThere) // else they may be about to leave it for another workspace
                m_workspace = ApplicationWindows::workspace();
            m_ours.clear();
            program = keyboard.program;
        }
    }

    void leave(const QWidget& window, bool isPutAway = false)
    {
        QWidget* const owner = ownerOf(window);
        const auto isBeside = [&](const QWidget& place) { return !goesWith(&place, window); };
        QWidget* const next = takingKeys(isSeen(owner) ? owner : latestOfOurs(isBeside));
        if (next)
            promise({.isOurs = true, .window = next}, desktopWindow(window));
        else if (!isPutAway) // else the other program may be about to go, too
            promise({.program = wasInWallpaperElsewhere() ? std::nullopt : program}, desktopWindow(window));
    }

    // For now it counts as there. The window that had it before may be none.
    void promise(const Keyboard& keyboard, const ApplicationWindow& from = {})
    {
        m_promise = {keyboard, from, from.id != 0 || isWaylandDesktop(), true};
        m_promise.age.start();
        // Since version 48, GNOME leaves it to an open menu of a native program until that closes.
        m_patience.start(!keyboard.isOurs ? 250ms : isDesktop("GNOME"_L1) ? 5s : 1s);
        look(keyboard);
    }

    void endPromiseIfKept()
    {
        if (isPromiseKept())
            endPromise();
    }

    // A window gives back its keyboard when it hides.
    bool eventFilter(QObject* watched, QEvent* event) override
    {
        auto& window = *static_cast<QWidget*>(watched);
        const bool isPutAway = event->spontaneous();
        const auto isStillThere = [&] { // GNOME 48 calls a new one an icon for a moment, and Qt may believe it
            return isPutAway && isDesktop("GNOME"_L1) && ApplicationWindows::countsAsShown(desktopWindow(window));
        };
        if (event->type() == QEvent::Hide && goesWith(m_ours.value(0), window) && !isStillThere())
            leave(window, isPutAway);
        return false;
    }

private:
    Places()
    {
        nextLook.setSingleShot(true);
        m_patience.setSingleShot(true);
        connect(qGuiApp, &QGuiApplication::applicationStateChanged, this, &Places::follow);
        connect(qGuiApp, &QGuiApplication::focusWindowChanged, this, &Places::follow);
        connect(&m_patience, &QTimer::timeout, this, &Places::endPromise);
        whenWindowsChange(*this, std::bind_front(&Places::follow, this), isBelowDialog);
        connect(&nextLook, &QTimer::timeout, this, &Places::arrive);
    }

    void follow()
    {
        // Of a click elsewhere, the window manager may not have heard yet.
        if (!m_patience.isActive() || isPromiseKept()
            || (QGuiApplication::mouseButtons() == Qt::NoButton && Pointer::isPressed()))
            return endPromise();
        if (m_promise.isToAsk && !ApplicationWindows::countsAsShown(m_promise.from)) {
            m_promise.isToAsk = m_promise.from.id == 0;
            ask();
        }
        if (!m_promise.isBelieved())
            nextLook.start(0);
    }

    void endPromise()
    {
        m_patience.stop();
        m_promise.isOpen = false;
        nextLook.start(0);
    }

    void arrive()
    {
        const Keyboard keyboard = Keyboard::now();
        const auto isOnItsWay = [this] {
            return ApplicationWindows::withKeyboard() || (m_message && ApplicationWindows::isWorkspaceInUse());
        };
        if (!keyboard.isOurs && !keyboard.program && isOnItsWay())
            return; // the window manager has yet to choose, or to say so
        const auto before = std::exchange(m_message, keyboard.wasTakenFrom(launcher) ? keyboard.program : std::nullopt);
        if (m_message)
            return;
        if (before && !ApplicationWindows::isOnScreen(*before)) { // window managers pass over the launcher
            promise({.isOurs = true, .window = m_ours.value(0)}, *before);
            return follow();
        }
        // Firefox and LibreOffice take it twice: as they open, and a moment later.
        const bool isJustCalled = m_promise.from.id == 0 && !m_promise.age.hasExpired(1'500);
        if (keyboard.program && m_ours.value(0) == launcher && isJustCalled && !Pointer::isPressed())
            m_promise.brokenBy = keyboard.program->id;
        const bool isInTheWay = isBehindLauncher(keyboard.window) || hasComeAlong(keyboard.window);
        look(keyboard);
        if (isInTheWay)
            launcher->hide();
        // The owner of a dialog has been clicked, or chosen by the window manager, and Qt would throw every key away.
        if (QWidget* const dialog = takingKeys(keyboard.window); dialog != keyboard.window)
            bringToFront(*dialog);
    }

    // Whether that covers it and may close: while it asks something, it may not. A message that has come up by itself
    // stands in front of it.
    bool isBehindLauncher(const QWidget* window) const
    {
        return window && launcher && isOnTop(*launcher) && (m_ours.isEmpty() || !isOnTop(*window))
            && launcher->geometry().intersects(window->geometry()) && !goesWith(window, *launcher)
            && takingKeys(launcher) == launcher;
    }

    // Whether that is the launcher, which was behind another window of ours and is on all workspaces. GNOME and Xfce
    // give it the keyboard on the next one.
    bool hasComeAlong(const QWidget* window) const
    {
        if (!window || window != launcher || isOnTop(*window) || takingKeys(launcher) != launcher)
            return false;
        // Xfce says only afterwards which workspace that is, and the user is noted in the launcher by then.
        const bool isNoted = m_ours.value(0) == launcher && !isWaylandDesktop();
        const QWidget* const former = m_ours.value(isNoted ? 1 : 0);
        return former && !goesWith(former, *window) && ApplicationWindows::isOnAnotherWorkspace(desktopWindow(*former));
    }

    // Whoever passes through an empty workspace is in the wallpaper, which is there on all others, too.
    bool wasInWallpaperElsewhere() const
    {
        return program && m_workspace != ApplicationWindows::workspace() && ApplicationWindows::isWallpaper(*program);
    }

    // Or can't be any more.
    bool isPromiseKept() const
    {
        const auto& [isOurs, window, other] = m_promise.keyboard;
        if (isOurs ? !isSeen(window) : !other || !ApplicationWindows::isOnScreen(*other))
            return true;
        // Not by Qt, which takes its own wish for the answer, nor by the window that was active before the choice.
        const bool isThere = isOurs
            ? ApplicationWindows::withKeyboard() == desktopWindow(*window).id
            : ApplicationWindows::isActive(*other) && ApplicationWindows::isKeyboardHere(*other);
        return isThere && !ApplicationWindows::countsAsShown(m_promise.from);
    }

    void ask() const
    {
        try {
            if (QWidget* const window = m_promise.keyboard.window)
                return isWaylandDesktop() ? comeForwardOnWayland(*window) : bringForward(*window);
            ApplicationWindows::activate(*m_promise.keyboard.program);
        } catch (const Error<DesktopError>& error) {
            qWarning("The keyboard didn't go back: %s", error.what());
        }
    }

    QList<QPointer<QWidget>> m_ours; // where the user was since the other program, the latest first
    std::optional<quint32> m_workspace; // where they came to that program
    KeyboardPromise& m_promise = KeyboardPromise::latest;
    QTimer m_patience; // with that
    std::optional<ApplicationWindow> m_message; // came by itself, and has the keyboard
};

}

const QScreen* knownScreenInUse()
{
    if (QGuiApplication::screens().size() == 1)
        return QGuiApplication::primaryScreen();
    if (isWaylandDesktop()) {
        const Keyboard keyboard = Keyboard::now();
        if (keyboard.window)
            return keyboard.window->screen();
        if (!keyboard.program || keyboard.program->isNative || QCursor::pos() == Places::visited().doubtedPointer)
            return nullptr;
    }
    return QGuiApplication::screenAt(QCursor::pos());
}

void doubtPointer() { Places::visited().doubtedPointer = QCursor::pos(); }

const QScreen& screenInUse()
{
    const QWidget* const launcher = Places::visited().launcher;
    const QScreen* const known = knownScreenInUse();
    return known ? *known : launcher ? *launcher->screen() : *QGuiApplication::primaryScreen();
}

void bringToFront(QWidget& window)
{
    Places& places = Places::visited();
    QWidget* const receiver = takingKeys(&window);
    places.promise({.isOurs = true, .window = receiver});
    bringForward(window);
    if (receiver != &window)
        bringForward(*receiver);
    places.endPromiseIfKept(); // nobody tells of a keyboard that is there already
}

bool goesWith(const QWidget* place, const QWidget& window)
{
    while (place && place != &window)
        place = ownerOf(*place);
    return place != nullptr;
}

void whenUserLeaves(QObject& object, const std::function<void()>& act)
{
    QObject::connect(&Places::visited().nextLook, &QTimer::timeout, &object, [act] {
        if (QGuiApplication::applicationState() != Qt::ApplicationActive)
            act();
    });
}

void returnKeyboardFrom(QWidget& window)
{
    window.installEventFilter(&Places::visited());
    Places::visited().look();
}

void FormerPlace::setLauncher(QWidget& launcher) { Places::visited().launcher = &launcher; }

void FormerPlace::look(const Keyboard& keyboard) { Places::visited().look(keyboard); }

const std::optional<ApplicationWindow>& FormerPlace::program() { return Places::visited().program; }

std::optional<ApplicationWindow> FormerPlace::pasteTarget()
{
    const Places& places = Places::visited();
    const QWidget* const ours = places.latestOfOurs([&](const QWidget& window) {
        return !goesWith(&window, *places.launcher) && !qobject_cast<const Alert*>(&window);
    });
    return ours ? desktopWindow(*ours) : program();
}

void FormerPlace::identify(const ApplicationWindow& program)
{
    if (auto& known = Places::visited().program; known && known->id == program.id)
        known = program;
}

void FormerPlace::goBack() { Places::visited().leave(*Places::visited().launcher); }

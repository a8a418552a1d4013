// How the keyboard moves:
//
// - Whoever leaves one of our windows goes back to where they were before it, and what they pick in the launcher is
//   pasted there. A question leads back to its owner, and takes no paste.
// - They were in each window of ours that had the keyboard, however they came there, until they went on to another
//   program. Then they were there alone.
// - A window that comes up while the launcher is open, such as a message, has come by itself. They were there only once
//   they call the launcher from it. Once it has gone, they go on in the launcher if they were there.
// - Nobody is led to what is out of sight by then.
// - Between two windows of ours, the window manager may let another program have the keyboard. Nobody was there.
// - Some window managers choose late who gets the keyboard of a window that has gone. So it is given back until they
//   have chosen, unless the user clicks elsewhere or another window of ours comes.

#include "Look/FormerPlace.h"

#include "Desktop/ActiveWindowWatch.h"
#include "Desktop/OwnWindows.h"
#include "Desktop/Pointer.h"
#include "Look/Alert.h"
#include "Look/Keyboard.h"
#include "Look/Windows.h"
#include "Wayland/WaylandDesktop.h"

#include <QApplication>
#include <QDeadlineTimer>
#include <QEvent>
#include <QFileInfo>
#include <QScreen>
#include <QTimer>
#include <QWindow>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

namespace {

bool isAnyOfOursSeen() { return std::ranges::any_of(QApplication::topLevelWidgets(), isSeen); }

// The window manager may not have heard of it yet. On a Wayland desktop nobody knows of clicks into native windows.
bool isUserClickingElsewhere() { return QGuiApplication::mouseButtons() == Qt::NoButton && Pointer::isPressed(); }

// The window that a dialog closes with, or null.
QWidget* ownerOf(const QWidget& window)
{
    const auto* const dialog = qobject_cast<const Dialog*>(&window);
    return dialog && dialog->outlastsOwner() ? nullptr : window.parentWidget();
}

}

bool goesWith(const QWidget* place, const QWidget& window)
{
    while (place && place != &window)
        place = ownerOf(*place);
    return place != nullptr;
}

namespace {

// The window, which may be null, or else the dialog that keeps the keys from it.
QWidget* takingKeys(QWidget* window)
{
    const auto dialogs = window ? window->findChildren<QDialog*>(Qt::FindDirectChildrenOnly) : QList<QDialog*>();
    const auto modal =
        std::ranges::find_if(dialogs, [](QDialog* dialog) { return isSeen(dialog) && dialog->isModal(); });
    return modal == dialogs.end() ? window : takingKeys(*modal);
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

// GNOME may show its question whether Dravlin may paste as a dialog of the launcher, and nobody pastes into that.
bool isQuestionAboutUs(const std::optional<ApplicationWindow>& active)
{
    return active && active->windowClass == QCoreApplication::applicationName()
        && QFileInfo(u"/proc/%1/exe"_s.arg(active->processID)).symLinkTarget().contains("/xdg-desktop-portal"_L1);
}

void goBackTo(const ApplicationWindow& program)
{
    try {
        ApplicationWindows::activate(program);
    } catch (const Error<DesktopError>& error) {
        qWarning("The keyboard didn't go back: %s", error.what());
    }
}

// Where the user was, and the way back there.
class Places : public QObject {
public:
    static Places& visited()
    {
        static Places* const places = new Places;
        return *places;
    }

    // The last other program; none where the user has put it away.
    std::optional<ApplicationWindow> program;
    QPointer<QWidget> launcher;
    std::optional<QPoint> doubtedPointer; // where X11 took it to be

    // The latest window of ours that is to be seen and that the user may go back to. None where they were in the other
    // program since.
    QWidget* latestOfOurs(const std::function<bool(const QWidget&)>& mayBe) const
    {
        const auto found = std::ranges::find_if(
            m_ours, [&](const QPointer<QWidget>& window) { return isSeen(window) && mayBe(*window); });
        return found == m_ours.end() ? nullptr : found->get();
    }

    // Notes where the user is now.
    void look(const Keyboard& keyboard = Keyboard::now())
    {
        if (keyboard.window)
            return visit(*keyboard.window);
        if (keyboard.isOurs || isQuestionAboutUs(keyboard.program))
            return;
        m_ours.clear();
        program = keyboard.program;
    }

    // Gives back its keyboard when it hides, and isn't covered by the launcher when the user comes back to it.
    void watch(QWidget& window) { window.installEventFilter(this); }

    void goBackFrom(const QWidget& window) { returnKeyboard({latestBeside(window), desktopWindow(window)}); }

    void expectArrival() // of a window of ours
    {
        m_nextAttempt.stop();
        m_arrival.setRemainingTime(1s);
    }

    void whenUserLeaves(QObject& object, const std::function<void()>& act)
    {
        connect(&m_nextLook, &QTimer::timeout, &object, [this, act] {
            if (m_arrival.hasExpired() && QGuiApplication::applicationState() != Qt::ApplicationActive)
                act();
        });
    }

protected:
    bool eventFilter(QObject* watched, QEvent* event) override
    {
        auto& window = *static_cast<QWidget*>(watched);
        if (event->type() == QEvent::Hide && Keyboard::wasIn(window))
            leave(window, event->spontaneous());
        const bool comesFromOtherProgram = event->type() == QEvent::WindowActivate && m_ours.isEmpty();
        if (comesFromOtherProgram && isBehindLauncher(window))
            launcher->hide();
        return false;
    }

private:
    struct Return { // of the keyboard
        QPointer<QWidget> to; // or else to the other program
        ApplicationWindow from;
        std::chrono::milliseconds pause = 5ms;
    };

    Places()
    {
        m_nextLook.setSingleShot(true);
        m_nextAttempt.setSingleShot(true);
        const auto lookWhenArrived = [this] { m_nextLook.start(int(m_arrival.remainingTime())); };
        connect(&m_nextLook, &QTimer::timeout, this, [this, lookWhenArrived] {
            if (!m_arrival.hasExpired()) // another window has come meanwhile
                lookWhenArrived();
        });
        connect(qGuiApp, &QGuiApplication::applicationStateChanged, this, lookWhenArrived);
        whenActiveWindowChanges(*this, [this, lookWhenArrived] { // also from one program to the next
            followMessage();
            lookWhenArrived();
        });
        whenUserLeaves(*this, [this] {
            Keyboard::heir().clear();
            const Keyboard keyboard = Keyboard::now();
            if (keyboard.program && !hasComeByItself(*keyboard.program))
                look(keyboard);
        });
        connect(qGuiApp, &QGuiApplication::focusWindowChanged, this, &Places::arrive);
        connect(&m_nextAttempt, &QTimer::timeout, this, &Places::giveBack);
    }

    bool hasComeByItself(const ApplicationWindow& active) const
    {
        return isSeen(launcher) && ApplicationWindows::hasComeSince(desktopWindow(*launcher), active);
    }

    // Once it has gone, window managers would pass over the launcher.
    void followMessage()
    {
        const auto active = isSeen(launcher) ? Keyboard::now().program : std::nullopt;
        const Return before = std::exchange(m_afterMessage, {});
        QWidget* const latest = latestOfOurs([](const QWidget&) { return true; });
        if (active && goesWith(latest, *launcher) && hasComeByItself(*active))
            m_afterMessage = {latest, *active};
        else if (isSeen(before.to) && !ApplicationWindows::isOnScreen(before.from))
            returnKeyboard(before);
    }

    void visit(QWidget& window)
    {
        m_ours.removeIf([&](const QPointer<QWidget>& other) { return !other || other == &window; });
        m_ours.prepend(&window);
    }

    void arrive(const QWindow* focused)
    {
        QWidget* const window = focused ? QApplication::activeWindow() : nullptr;
        if (!window || window->windowType() == Qt::Popup)
            return;
        const QPointer<QWidget> heir = std::exchange(Keyboard::heir(), {});
        QWidget* const dialog = takingKeys(window);
        // Xfce's window manager gives it to any window for a moment, before the heir gets it.
        if (heir && heir != window && heir != dialog)
            return;
        visit(*window);
        // Qt 6.4 gives the keyboard to the owner of a dialog when that is clicked, and then throws every key away.
        if (dialog != window)
            bringToFront(*dialog);
    }

    // Whether that covers it and may close: while it asks something, it may not.
    bool isBehindLauncher(const QWidget& window) const
    {
        return launcher && isOnTop(*launcher) && launcher->geometry().intersects(window.geometry())
            && !goesWith(&window, *launcher) && takingKeys(launcher) == launcher;
    }

    QWidget* latestBeside(const QWidget& window) const
    {
        return latestOfOurs([&](const QWidget& place) { return !goesWith(&place, window); });
    }

    void leave(const QWidget& window, bool isPutAway)
    {
        QWidget* const owner = ownerOf(window);
        QWidget* const next = takingKeys(isSeen(owner) ? owner : latestBeside(window));
        Keyboard::heir() = next ? next->window() : nullptr;
        // Xfce's window manager would pass over the other program for any window of ours. Else each knows best.
        if (next || (program && !isPutAway && isAnyOfOursSeen()))
            returnKeyboard({Keyboard::heir(), desktopWindow(window)});
    }

    void returnKeyboard(const Return& way)
    {
        Keyboard::heir() = way.to;
        expectArrival();
        m_return = way;
        m_nextAttempt.start(0);
    }

    void giveBack()
    {
        if (isUserClickingElsewhere())
            return Keyboard::heir().clear();
        // Those of Wayland desktops hear in time that a window has gone.
        const bool isLast =
            isWaylandDesktop() || m_return.pause > 200ms || !ApplicationWindows::countsAsShown(m_return.from);
        if (isSeen(m_return.to))
            isWaylandDesktop() ? comeForward(*m_return.to) : bringToFront(*m_return.to);
        else if (program && ApplicationWindows::isOnScreen(*program)) // else they have put it away
            goBackTo(*program);
        if (!isLast)
            m_nextAttempt.start(std::exchange(m_return.pause, 2 * m_return.pause));
    }

    QList<QPointer<QWidget>> m_ours; // where the user was since the other program, the latest first
    QDeadlineTimer m_arrival; // by then, the window of ours that came last has the keyboard
    QTimer m_nextLook; // comes once it has

    Return m_return;
    QTimer m_nextAttempt;
    Return m_afterMessage; // while one that came by itself has the keyboard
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
    Places::visited().expectArrival();
    if (QGuiApplication::platformName() != u"xcb")
        return comeForward(window);
    try {
        // First, or KWin would take the user to the window instead.
        if (window.isVisible())
            bringHere(desktopWindow(window));
        comeForward(window);
        // Some window managers keep the keyboard from windows that open by themselves.
        ApplicationWindows::activate(desktopWindow(window));
    } catch (const Error<DesktopError>& error) {
        qWarning("A window may stay in the background: %s", error.what());
    }
}

void whenUserLeaves(QObject& object, const std::function<void()>& act)
{
    Places::visited().whenUserLeaves(object, act);
}

void returnKeyboardFrom(QWidget& window)
{
    Places::visited().watch(window);
    Places::visited().look();
}

FormerPlace::FormerPlace(QWidget& launcher) : m_launcher(launcher) { Places::visited().launcher = &launcher; }

void FormerPlace::look(const Keyboard& keyboard) { Places::visited().look(keyboard); }

const std::optional<ApplicationWindow>& FormerPlace::program() const { return Places::visited().program; }

std::optional<ApplicationWindow> FormerPlace::pasteTarget() const
{
    const QWidget* const ours = Places::visited().latestOfOurs([this](const QWidget& window) {
        return !goesWith(&window, m_launcher) && !qobject_cast<const Alert*>(&window);
    });
    return ours ? desktopWindow(*ours) : program();
}

void FormerPlace::identify(const ApplicationWindow& program)
{
    auto& known = Places::visited().program;
    if (known && known->id == program.id)
        known = program;
}

void FormerPlace::goBack() const { Places::visited().goBackFrom(m_launcher); }

#include "Look/FormerPlace.h"

#include "Desktop/Pointer.h"
#include "Look/Alert.h"
#include "Look/Windows.h"
#include "Wayland/WaylandDesktop.h"

#include <QApplication>
#include <QDeadlineTimer>
#include <QEvent>
#include <QFileInfo>
#include <QTimer>
#include <QWindow>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

namespace {

int arrivals = 0; // how often a window was brought to the front
QDeadlineTimer arrival; // by then, the last of them has the keyboard
QPointer<QWidget> heir; // gets the keyboard of a window that has just closed; none once Qt hears that one has it

bool isSeen(const QWidget* window) { return window && window->isVisible() && !window->isMinimized(); }

bool isAnyOfOursSeen() { return std::ranges::any_of(QApplication::topLevelWidgets(), isSeen); }

// The window, which may be null, or else the dialog that keeps the keys from it.
QWidget* takingKeys(QWidget* window)
{
    const auto dialogs = window ? window->findChildren<QDialog*>(Qt::FindDirectChildrenOnly) : QList<QDialog*>();
    const auto modal =
        std::ranges::find_if(dialogs, [](QDialog* dialog) { return isSeen(dialog) && dialog->isModal(); });
    return modal == dialogs.end() ? window : takingKeys(*modal);
}

// Of ours; none while the user is in another program, of which Qt hears late.
QWidget* windowInUse()
{
    if (isSeen(heir))
        return heir;
    const bool isActive = QGuiApplication::applicationState() == Qt::ApplicationActive;
    QWidget* const window = isActive ? QApplication::activeWindow() : nullptr;
    return window && !ApplicationWindows::isKeyboardElsewhere(desktopWindow(*window)) ? window : nullptr;
}

// The window manager may not have heard of it yet.
bool isUserClickingElsewhere() { return QGuiApplication::mouseButtons() == Qt::NoButton && Pointer::isPressed(); }

// Whether that is the window, or a dialog that closes with it or keeps the keys from it.
bool goesWith(const QWidget* inUse, const QWidget& window)
{
    while (inUse && inUse != &window) {
        const auto* const dialog = qobject_cast<const Dialog*>(inUse);
        inUse = dialog && dialog->outlastsOwner() && !dialog->isModal() ? nullptr : inUse->parentWidget();
    }
    return inUse != nullptr;
}

// Qt 6.5 advises against it, and has nothing else that works without an answer from the window manager.
QT_WARNING_PUSH
QT_WARNING_DISABLE_DEPRECATED
void countAsActive(QWidget& window) { QApplication::setActiveWindow(&window); }
QT_WARNING_POP

// Names the moment of the last key: some window managers then let a later click into another program win.
void comeForward(QWidget& window)
{
    ++arrivals;
    arrival.setRemainingTime(1s);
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

// To a window of ours, or else to the other program.
//
// What has come by then stays in front. Some window managers hear late that the other window has gone, and only then
// choose who gets the keyboard. So it is given back again until they have heard, unless the user clicks elsewhere.
// Those of Wayland desktops hear in time, and nobody else knows of clicks into native windows.
void giveBack(const QPointer<QWidget>& window, const std::optional<ApplicationWindow>& program,
    const ApplicationWindow& left, int arrivalsBefore, std::chrono::milliseconds nextTime = 5ms)
{
    if (arrivals != arrivalsBefore)
        return;
    if (isUserClickingElsewhere())
        return heir.clear();
    const bool isLast = isWaylandDesktop() || nextTime > 200ms || !ApplicationWindows::countsAsShown(left);
    if (isSeen(window))
        isWaylandDesktop() ? comeForward(*window) : bringToFront(*window);
    else if (program && ApplicationWindows::isOnScreen(*program)) // else they have put it away
        goBackTo(*program);
    if (!isLast)
        QTimer::singleShot(
            nextTime, qApp, [=, before = arrivals] { giveBack(window, program, left, before, 2 * nextTime); });
}

// Between two windows of ours, the window manager may give another program the keyboard.
void lookWhenSettled(QObject& object, const std::function<void()>& act)
{
    QTimer::singleShot(arrival.remainingTime(), &object, [&object, act] {
        if (!arrival.hasExpired()) // another window has come meanwhile
            return lookWhenSettled(object, act);
        if (QGuiApplication::applicationState() != Qt::ApplicationActive)
            act();
    });
}

std::optional<ApplicationWindow> programInUse()
{
    const auto active = ApplicationWindows::activeAtOnce();
    return isOurs(active) ? std::nullopt : active;
}

class KeyboardReturn : public QObject {
public:
    // The one of that window.
    static KeyboardReturn& of(QWidget& window)
    {
        const QString name = u"keyboard return"_s;
        if (QObject* const existing = window.findChild<QObject*>(name, Qt::FindDirectChildrenOnly))
            return *static_cast<KeyboardReturn*>(existing);
        auto* const added = new KeyboardReturn(window);
        added->setObjectName(name);
        return *added;
    }

    void comeFrom(QWidget* former)
    {
        if (former == &m_window)
            return;
        m_former = former;
        m_program = former ? std::nullopt : programInUse();
    }

    bool eventFilter(QObject*, QEvent* event) override
    {
        if (event->type() != QEvent::Hide || !hasKeyboard())
            return false;
        QWidget* const owner = takingKeys(m_window.parentWidget());
        const QPointer<QWidget> next = isSeen(owner) ? owner->window() : m_former.get();
        heir = next;
        if (next)
            arrival.setRemainingTime(1s);
        // Xfce's window manager would pass over the other program for any window of ours. Else each knows best.
        const auto program = next || event->spontaneous() || !isAnyOfOursSeen() ? std::nullopt : m_program;
        if (next || program) {
            const auto giveNext = [=, left = desktopWindow(m_window), before = arrivals] {
                giveBack(next, program, left, before);
            };
            QMetaObject::invokeMethod(qApp, giveNext, Qt::QueuedConnection);
        }
        return false;
    }

private:
    explicit KeyboardReturn(QWidget& window) : QObject(&window), m_window(window)
    {
        window.installEventFilter(this);
        // A click also leads from one to another.
        connect(qApp, &QApplication::focusChanged, this, [this](const QWidget* before, const QWidget* now) {
            if (before && now && now->window() == &m_window && before->isVisible())
                comeFrom(before->window());
        });
        connect(qGuiApp, &QGuiApplication::focusWindowChanged, this, [this](const QWindow* now) {
            if (now)
                heir.clear();
            // Qt 6.4 gives the keyboard to the owner when that is clicked, and then throws every key away.
            const QWidget* const owner = m_window.parentWidget();
            if (now && owner && now == owner->windowHandle() && isSeen(&m_window) && m_window.isModal())
                bringToFront(m_window);
        });
        whenUserLeaves(*this, [this] { // they come back from there
            m_former.clear();
            m_program = programInUse();
            heir.clear();
        });
    }

    // Or a dialog of it does. By now Qt has no active window.
    bool hasKeyboard() const
    {
        const QWindow* focused = QGuiApplication::focusWindow();
        if (!focused) // a list of completions had it, and has just closed
            return QGuiApplication::applicationState() == Qt::ApplicationActive;
        while (focused && focused != m_window.windowHandle())
            focused = focused->transientParent();
        return focused != nullptr;
    }

    QWidget& m_window;
    QPointer<QWidget> m_former;
    std::optional<ApplicationWindow> m_program; // of another's, where they came from there
};

}

void bringToFront(QWidget& window)
{
    if (QGuiApplication::platformName() != u"xcb")
        return comeForward(window);
    try {
        // First, or KWin would take the user to the window instead.
        if (window.isVisible())
            ApplicationWindows::bringHere(desktopWindow(window));
        comeForward(window);
        // Some window managers keep the keyboard from windows that open by themselves.
        ApplicationWindows::activate(desktopWindow(window));
    } catch (const Error<DesktopError>& error) {
        qWarning("A window may stay in the background: %s", error.what());
    }
}

void whenUserLeaves(QObject& object, const std::function<void()>& act)
{
    QObject::connect(
        qGuiApp, &QGuiApplication::applicationStateChanged, &object, [&object, act] { lookWhenSettled(object, act); });
}

void returnKeyboardFrom(QWidget& window) { KeyboardReturn::of(window).comeFrom(windowInUse()); }

void FormerPlace::note(const QWidget& launcher)
{
    QWidget* const inUse = windowInUse();
    if (!goesWith(inUse, launcher))
        m_ours = inUse;
    const auto active = ApplicationWindows::activeAtOnce();
    if (!isOurs(active) && !isQuestionAboutUs(active))
        m_program = active;
}

std::optional<ApplicationWindow> FormerPlace::pasteTarget() const
{
    const bool takesText = isSeen(m_ours) && !qobject_cast<const Alert*>(m_ours.get());
    return takesText ? desktopWindow(*m_ours) : m_program;
}

void FormerPlace::identify(const ApplicationWindow& program)
{
    if (m_program && m_program->id == program.id)
        m_program = program;
}

void FormerPlace::goBack() const
{
    if (isUserClickingElsewhere())
        return;
    if (isSeen(m_ours))
        return bringToFront(*m_ours);
    if (m_program)
        goBackTo(*m_program);
}

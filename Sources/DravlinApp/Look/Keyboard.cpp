#include "Look/Keyboard.h"

#include "Look/Windows.h"
#include "Wayland/WaylandDesktop.h"

#include <QApplication>
#include <QWindow>

namespace {

bool isDravlinActive() { return QGuiApplication::applicationState() == Qt::ApplicationActive; }

// QWidget::find() doesn't know one that has made way.
QWidget* windowOfOurs(quint32 id)
{
    const QWidgetList all = QApplication::topLevelWidgets();
    const auto found =
        std::ranges::find_if(all, [id](const QWidget* each) { return isSeen(each) && desktopWindow(*each).id == id; });
    return found == all.end() ? nullptr : *found;
}

}

Keyboard Keyboard::now()
{
    if (isSeen(heir()))
        return {.isOurs = true, .window = heir()};
    // The X server knows it first. Between two windows it names none, and Qt still the last one.
    const auto focused = ApplicationWindows::withKeyboard();
    QWidget* const last = isDravlinActive() ? QApplication::activeWindow() : nullptr;
    if (QWidget* const window = focused ? windowOfOurs(*focused) : last; isSeen(window))
        return {.isOurs = true, .window = window};
    const auto active = ApplicationWindows::activeAtOnce();
    // While a window of ours closes, X11 has no active one. Qt may count Dravlin as active after its last has hidden.
    const bool isOnItsWay = isDravlinActive() && (!active || (active->isNative && QGuiApplication::focusWindow()));
    if (::isOurs(active) || isOnItsWay)
        return {.isOurs = true};
    return {.program = active};
}

// On a Wayland desktop, nobody knows which ones have.
bool Keyboard::wasTakenFrom(const QWidget& place) const
{
    return program && (isWaylandDesktop() || ApplicationWindows::hasComeSince(desktopWindow(place), *program));
}

QPointer<QWidget>& Keyboard::heir()
{
    static QPointer<QWidget> heir;
    return heir;
}

// By now Qt has no active window.
bool Keyboard::wasIn(const QWidget& hiding)
{
    const QWindow* focused = QGuiApplication::focusWindow();
    if (!focused) // a list of completions had it, and has just closed
        return isDravlinActive();
    while (focused && focused != hiding.windowHandle())
        focused = focused->transientParent();
    return focused != nullptr;
}

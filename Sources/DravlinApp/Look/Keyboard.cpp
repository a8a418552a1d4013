#include "Look/Keyboard.h"

#include "Look/Windows.h"

#include <QApplication>

// QWidget::find() doesn't know one that has made way.
QWidget* windowOfOurs(quint32 id)
{
    const QWidgetList all = QApplication::topLevelWidgets();
    const auto found =
        std::ranges::find_if(all, [id](const QWidget* each) { return isSeen(each) && desktopWindow(*each).id == id; });
    return found == all.end() ? nullptr : *found;
}

KeyboardPromise KeyboardPromise::latest;

Keyboard Keyboard::now()
{
    const Keyboard& promised = KeyboardPromise::latest.keyboard;
    if (KeyboardPromise::latest.isBelieved() && (!promised.isOurs || isSeen(promised.window)))
        return promised;
    // The X server knows it first. Between two windows it names none, and Qt still the last one.
    const auto focused = ApplicationWindows::withKeyboard();
    if (QWidget* const window = focused ? windowOfOurs(*focused) : QApplication::activeWindow(); isSeen(window))
        return {.isOurs = true, .window = window};
    const auto active = ApplicationWindows::activeAtOnce();
    const bool isOnItsWay = QGuiApplication::applicationState() == Qt::ApplicationActive
        && (!active || (active->isNative && QGuiApplication::focusWindow()));
    return ::isOurs(active) || isOnItsWay ? Keyboard{.isOurs = true} : Keyboard{.program = active};
}

bool Keyboard::wasTakenFrom(const QWidget* place) const
{
    return program && isSeen(place) && ApplicationWindows::hasComeSince(desktopWindow(*place), *program);
}

#include "Look/Presenting.h"

#include "Desktop/ApplicationWindows.h"

#include <QGuiApplication>
#include <QScreen>
#include <QWidget>

namespace {

void center(QWidget& window)
{
    const QWidget* const owner = window.parentWidget() ? window.parentWidget()->window() : nullptr;
    const bool seesOwner = owner && owner->isVisible() && !owner->isMinimized();
    const QScreen* const screen = seesOwner ? owner->screen() : QGuiApplication::screenAt(QCursor::pos());
    const QRect room = (screen ? screen : QGuiApplication::primaryScreen())->availableGeometry();

    window.resize(window.size().boundedTo(room.size()));
    QRect place = window.frameGeometry();
    place.moveCenter((seesOwner ? owner->geometry() : room).center());
    // Of a window that is too large, the corner with the title stays within reach.
    place.moveBottomRight({std::min(place.right(), room.right()), std::min(place.bottom(), room.bottom())});
    window.move(std::max(place.left(), room.left()), std::max(place.top(), room.top()));
}

}

void presentWindow(QWidget& window)
{
    if (!window.isVisible())
        center(window);
    window.setWindowState(window.windowState() & ~Qt::WindowMinimized);
    window.show();
    window.raise();
    window.activateWindow();
    if (QGuiApplication::platformName() != u"xcb")
        return;
    try {
        // Some window managers keep the keyboard from windows that open by themselves.
        ApplicationWindow ours;
        ours.id = quint32(window.winId());
        ApplicationWindows::activate(ours);
    } catch (const Error<DesktopError>& error) {
        qWarning("A window may stay in the background: %s", error.what());
    }
}

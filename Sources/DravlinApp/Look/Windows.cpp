#include "Look/Windows.h"

#include "Desktop/ApplicationWindows.h"
#include "Desktop/Displays.h"
#include "Desktop/OwnWindows.h"
#include "Look/FormerPlace.h"
#include "Wayland/WaylandDesktop.h"

#include <QAccessible>
#include <QApplication>
#include <QBackingStore>
#include <QDialog>
#include <QScreen>
#include <QWindow>

namespace {

// What a window manager draws around a window, at most. Until the window is shown, nobody knows.
constexpr QMargins frame(2, 32, 2, 4);

// None when it can't be seen.
QWidget* ownerOf(const QWidget& window)
{
    QWidget* const owner = window.parentWidget() ? window.parentWidget()->window() : nullptr;
    return isSeen(owner) ? owner : nullptr;
}

// Of the screen where the window is, or will come.
QRect availableGeometry(const QWidget& window)
{
    const QWidget* const seen = window.isVisible() ? &window : ownerOf(window);
    return availableGeometry(seen ? *seen->screen() : screenInUse());
}

// The nearest place that has it on the screen. Of a window that is too large, the corner with the title stays within
// reach.
QRect withinReach(QRect place, const QWidget& window)
{
    const QRect inner = availableGeometry(window).marginsRemoved(frame);
    place.moveBottomRight({std::min(place.right(), inner.right()), std::min(place.bottom(), inner.bottom())});
    place.moveTopLeft({std::max(place.left(), inner.left()), std::max(place.top(), inner.top())});
    return place;
}

void center(QWidget& window)
{
    const QWidget* const owner = ownerOf(window);
    window.resize(window.size().boundedTo(roomFor(window)));
    QRect place({}, window.size());
    place.moveCenter((owner ? owner->geometry() : availableGeometry(window)).center());
    window.setGeometry(withinReach(place, window)); // and not move(), which would have to know the frame
}

// The smallest size of a window that has less room now. It comes back with the room.
constexpr char leastWithRoom[] = "leastWithRoom";

// Or makes it smaller, after its contents. None of it leaves the screen.
void enlarge(QWidget& window)
{
    QWindow& handle = *window.windowHandle();
    if (window.isMaximized() || window.isFullScreen()) {
        // It stays, and has room for more or less. resize() would ask the window manager, and Xfce's then ends that.
        QResizeEvent change(handle.size(), window.size());
        QCoreApplication::sendEvent(&handle, &change);
    } else if (window.isVisible()) {
        const QSize room = roomFor(window);
        const QSize least = window.property(leastWithRoom).toSize().expandedTo(window.minimumSize());
        window.setMinimumSize(least.boundedTo(room));
        window.setProperty(leastWithRoom, window.minimumSize() == least ? QVariant() : least);
        window.resize(window.size().boundedTo(room));
        const QRect place = withinReach({handle.position(), window.size()}, window);
        if (window.testAttribute(Qt::WA_Moved)) // by us, and not by the desktop alone
            return handle.setGeometry(place);
        handle.resize(place.size());
        moveOnce(window, *window.screen(), place.topLeft());
    } else {
        handle.resize(window.size());
    }
}

constexpr char hasMadeWay[] = "hasMadeWay";

void letGoOfTop(QWindow& window)
{
    window.setFlag(Qt::WindowStaysOnTopHint, false); // the widget's own would hide it
    window.setProperty(hasMadeWay, true);
}

}

QRect availableGeometry(const QScreen& screen)
{
    const QRect whole = screen.geometry(); // scaled, but for where it begins
    if (screen.virtualSiblings().size() == 1 && !isWaylandDesktop()) // where Qt's is old after a change of scale
        return screen.availableGeometry();
    try {
        for (const WindowDisplayGeometry& display : Displays::all(Displays::Sources::x11)) {
            const WindowRect& free = display.visibleFrame;
            const double scale = screen.devicePixelRatio();
            const QRectF scaled(whole.x() + (free.x - whole.x()) / scale, whole.y() + (free.y - whole.y()) / scale,
                free.width / scale, free.height / scale);
            if (whole.contains(scaled.center().toPoint()))
                return whole & scaled.toRect();
        }
    } catch (const Error<DesktopError>& error) {
        qWarning("Windows may lie below a panel: %s", error.what());
    }
    return whole;
}

QSize roomFor(const QWidget& window) { return availableGeometry(window).size().shrunkBy(frame); }

bool isInSight(const QWidget& window)
{
    return window.isVisible() && QGuiApplication::screenAt(window.geometry().center());
}

void presentWindow(QWidget& window)
{
    // dwm shows a dialog on the workspace of its owner alone. Sway takes the dialog to the user without its owner, and
    // doesn't tell where that is.
    const bool isOwnerLost = window.isVisible() && isWaylandDesktop() && ApplicationWindows::isKeyboardForNewOnes();
    if (QWidget* const owner = ownerOf(window); owner && (isOwnerLost || !isInSight(*owner)))
        presentWindow(*owner);
    if (!isInSight(window))
        center(window);
    window.setWindowState(window.windowState() & ~Qt::WindowMinimized);
    returnKeyboardFrom(window);
    if (window.testAttribute(Qt::WA_ShowWithoutActivating)) {
        window.show();
        window.raise();
    } else {
        bringToFront(window);
    }
}

void makeWay()
{
    for (const QWidget* const window : QApplication::topLevelWidgets()) {
        if (window->isVisible())
            letGoOfTop(*window->windowHandle());
    }
}

void makeWay(const QWidget& window)
{
    if (!isOnTop(window))
        return;
    letGoOfTop(*window.windowHandle());
    const auto program = Keyboard::now().program;
    if (!program || program->isNative)
        return;
    try {
        putBehind(*program, desktopWindow(window)); // GNOME's window manager has just raised it
    } catch (const Error<DesktopError>& error) {
        qWarning("A window may stay in front: %s", error.what());
    }
}

bool isOnTop(const QWidget& window)
{
    return window.isVisible() && window.windowHandle()->flags().testFlag(Qt::WindowStaysOnTopHint);
}

bool renewAfterMakingWay(QWidget& window)
{
    QWindow& handle = *window.windowHandle();
    if (window.isVisible() || !handle.property(hasMadeWay).toBool())
        return false;
    handle.setProperty(hasMadeWay, false);
    handle.destroy();
    handle.setFlag(Qt::WindowStaysOnTopHint);
    handle.create();
    // Qt has just bound its dialogs to it, and a question over one of them would keep the keys from this window, too.
    for (const QDialog* const dialog : window.findChildren<QDialog*>(Qt::FindDirectChildrenOnly)) {
        if (dialog->windowHandle())
            dialog->windowHandle()->setTransientParent(nullptr);
    }
    return true;
}

QPoint onDesktop(QPoint place, const QScreen& screen)
{
    const QPoint start = screen.geometry().topLeft(); // isn't scaled
    return start + (place - start) * screen.devicePixelRatio();
}

void moveOnce(const QWidget& window, const QScreen& screen, QPoint corner)
{
    moveOnce(desktopWindow(window), onDesktop(corner, screen));
}

ApplicationWindow desktopWindow(const QWidget& window)
{
    return {.id = quint32(window.windowHandle()->winId()), // of one that made way, the widget's own is old
        .processID = QCoreApplication::applicationPid(),
        .applicationIdentifier = QGuiApplication::desktopFileName()};
}

bool isSeen(const QWidget* window) { return window && window->isVisible() && !window->isMinimized(); }

bool isOurs(const std::optional<ApplicationWindow>& window)
{
    return window && window->processID == QCoreApplication::applicationPid();
}

std::optional<QString> selectionInOurs(const std::optional<ApplicationWindow>& window)
{
    const QWidget* const ours = isOurs(window) ? QWidget::find(window->id) : nullptr;
    if (!ours)
        return std::nullopt;
    QAccessibleInterface* const focused = QAccessible::queryAccessibleInterface(ours->focusWidget());
    const QAccessibleTextInterface* const text = focused ? focused->textInterface() : nullptr;
    if (!text || text->selectionCount() == 0)
        return QString();
    int start = 0, end = 0;
    text->selection(0, &start, &end);
    return text->text(start, end);
}

std::function<bool()> hidingOf(QWidget* window)
{
    struct Watch : QObject {
        bool hasHidden = false; // though it may be shown anew by now

        bool eventFilter(QObject*, QEvent* event) override
        {
            hasHidden |= event->type() == QEvent::Hide;
            return false;
        }
    };
    const auto watch = std::make_shared<Watch>();
    if (window)
        window->installEventFilter(watch.get());
    return [watch] { return watch->hasHidden; };
}

void followScale()
{
    const auto enlargeAll = [] {
        for (QWidget* const window : QApplication::topLevelWidgets()) {
            QWindow* const handle = window->windowHandle();
            if (!handle || !window->backingStore())
                continue; // it was never shown
            enlarge(*window);
            handle->setMask(window->mask());
            window->backingStore()->resize({1, 1}); // else Qt would paint on what it has
            window->repaint();
            if (handle->isExposed()) // Qt may leave out lines that begin between two pixels
                window->backingStore()->flush(window->rect());
        }
    };
    const auto follow = [enlargeAll](QScreen* screen) {
        // Its dots per inch stay the same for Qt 6.8, which scales them too.
        const auto look = [screen, enlargeAll, scale = screen->devicePixelRatio()]() mutable {
            const qreal former = std::exchange(scale, screen->devicePixelRatio());
            if (former != scale)
                enlargeAll();
        };
        // Qt knows the new scale only after it has told of it.
        QObject::connect(screen, &QScreen::geometryChanged, screen, look, Qt::QueuedConnection);
    };
    std::ranges::for_each(QGuiApplication::screens(), follow);
    QObject::connect(qApp, &QGuiApplication::screenAdded, qApp, follow);
}

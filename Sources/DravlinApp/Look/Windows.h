#pragma once

#include <functional>
#include <optional>

class QPoint;
class QRect;
class QScreen;
class QSize;
class QString;
class QWidget;
struct ApplicationWindow;

// How pages, alerts and forms all behave.

// Shows the window in front and with the keyboard, unless it has Qt::WA_ShowWithoutActivating. One that was hidden,
// or whose display is gone, comes to the middle of its owner or, when none is to be seen, of the screen in use.
void presentWindow(QWidget& window);

// Not where its display was unplugged: some window managers leave it there.
bool isInSight(const QWidget& window);

// In pixels of the X server.
QPoint onDesktop(QPoint place, const QScreen& screen);

// Brings a window that is shown to a place on that screen, and leaves it to the desktop to place it the next time.
void moveOnce(const QWidget& window, const QScreen& screen, QPoint corner);

// Lets other windows in front of those that stay on top, until these are brought to the front anew.
void makeWay();
void makeWay(const QWidget& window); // that one alone, which is to be seen
// Whether the window, which is shown, stays in front of others and hasn't made way.
bool isOnTop(const QWidget& window);

// Once a window has made way, Qt gives the desktop a new one in its place when it is next shown, which has lost what
// standAlone() did. Called before that, this does it at once, and says whether it had to.
bool renewAfterMakingWay(QWidget& window);

ApplicationWindow desktopWindow(const QWidget& window);

// What its panels leave free. Where there are several screens, Qt forgets the panels.
QRect availableGeometry(const QScreen& screen);

// The largest size that the window can have with its whole frame on the screen. On small displays, and on enlarged
// ones, that is less than many would like.
QSize roomFor(const QWidget& window);

// Whether the window, which may be null, is on its screen, though others may cover it.
bool isSeen(const QWidget* window);

bool isOurs(const std::optional<ApplicationWindow>& window);

// What is selected in the text that has the keyboard in one of our windows; empty when nothing is. No answer for a
// window of another program.
std::optional<QString> selectionInOurs(const std::optional<ApplicationWindow>& window);

// For later: whether the window, which may be null, has been hidden since. Then it has taken its question along, and
// nobody wants the next one.
std::function<bool()> hidingOf(QWidget* window);

// From now on, windows keep their place for what they show when the user changes the display's scale or the size of all
// texts. Qt alone enlarges the contents and not the window, and leaves out what no longer fits.
void followScale();

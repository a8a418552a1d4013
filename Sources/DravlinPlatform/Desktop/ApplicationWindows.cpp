#include "Desktop/ApplicationWindows.h"

#include "Applications/InstalledApplications.h"
#include "Base/ApplicationIdentifier.h"
#include "Desktop/FocusedText.h"
#include "System/Sandbox.h"
#include "Wayland/WaylandDesktop.h"
#include "X11/KeptConnection.h"

#include <QCoreApplication>
#include <QFileInfo>

#include <xcb/res.h>

using namespace Qt::StringLiterals;

namespace {

constexpr quint32 onBehalfOfTheUser = 2; // else the window manager may only let the window ask for attention
constexpr quint32 onAllDesktops = 0xFFFFFFFF;

bool isOnAnotherWorkspace(quint32 window, X11::Connection& connection)
{
    const auto here = connection.number(connection.root(), "_NET_CURRENT_DESKTOP");
    const auto there = connection.number(window, "_NET_WM_DESKTOP");
    return here && there && there != here && there != onAllDesktops;
}

bool isViewable(quint32 window, const X11::Connection& connection)
{
    const auto attributes =
        connection.reply(xcb_get_window_attributes_reply, xcb_get_window_attributes(connection, window));
    return attributes && attributes->map_state == XCB_MAP_STATE_VIEWABLE;
}

// Not by WM_STATE: for Openbox, that is also so of a window that is rolled up to its title.
bool isMinimized(quint32 window, X11::Connection& connection)
{
    return connection.numbers(window, "_NET_WM_STATE").contains(connection.atom("_NET_WM_STATE_HIDDEN"));
}

std::optional<quint32> activeWindow(X11::Connection& connection)
{
    const auto window = connection.number(connection.root(), "_NET_ACTIVE_WINDOW");
    // Some window managers go on naming the last window after it has left the screen.
    if (!window || *window == XCB_WINDOW_NONE || !isViewable(*window, connection))
        return std::nullopt;
    // GNOME's names one of its own while none of X11 has the keyboard.
    return connection.isOfWindowManager(*window) ? std::nullopt : window;
}

// Of its types, the first that window managers know counts. Many windows name none.
QByteArray typeOf(quint32 window, X11::Connection& connection)
{
    const QByteArray known = "_NET_WM_WINDOW_TYPE_";
    for (const QByteArray& type : connection.atomNames(connection.numbers(window, "_NET_WM_WINDOW_TYPE"))) {
        if (type.startsWith(known))
            return type.sliced(known.size());
    }
    return "NORMAL";
}

bool isForWork(quint32 window, X11::Connection& connection)
{
    const QByteArray type = typeOf(window, connection);
    return type == "NORMAL" || type == "DIALOG";
}

// The active window if it is one of the clipboard owner's, else the topmost of those, else the active one after all.
std::optional<quint32> copyingWindow(X11::Connection& connection)
{
    const quint32 holder = connection.selectionOwner("CLIPBOARD");
    // What Dravlin pastes, while the window that gets it is active already.
    if (connection.number(holder, "_NET_WM_PID") == QCoreApplication::applicationPid())
        return holder;
    const quint32 owner = connection.client(holder);
    const auto active = activeWindow(connection);
    QList<quint32> fromTheBottom = connection.numbers(connection.root(), "_NET_CLIENT_LIST_STACKING");
    if (active)
        fromTheBottom.append(*active);
    fromTheBottom.removeIf([&](quint32 window) { return connection.client(window) != owner; });
    return fromTheBottom.isEmpty() ? active : fromTheBottom.last();
}

// Dialogs often call themselves otherwise than their application does.
quint32 mainWindow(quint32 window, X11::Connection& connection)
{
    constexpr int deepestDialog = 8; // nothing keeps windows from naming each other
    for (int depth = 0; depth < deepestDialog; ++depth) {
        // One that stands alone names the root or a hidden window, to which the window manager gives no state.
        const auto parent = connection.number(window, "WM_TRANSIENT_FOR");
        if (!parent || !connection.number(*parent, "WM_STATE"))
            break;
        window = *parent;
    }
    return window;
}

// As the X server knows it. What a window tells is of no use from a sandbox, where processes are counted from 1.
std::optional<quint32> clientProcess(quint32 window, const X11::Connection& connection)
{
    const auto* const extension = xcb_get_extension_data(connection, &xcb_res_id);
    if (!extension || !extension->present) // asking all the same would end the connection
        return std::nullopt;
    const xcb_res_client_id_spec_t wanted = {window, XCB_RES_CLIENT_ID_MASK_LOCAL_CLIENT_PID};
    const auto found =
        connection.reply(xcb_res_query_client_ids_reply, xcb_res_query_client_ids(connection, 1, &wanted));
    if (!found || found->num_ids == 0) // it is on another computer
        return std::nullopt;
    return *xcb_res_client_id_value_value(xcb_res_query_client_ids_ids_iterator(found.get()).data);
}

// How sure it is that a window with these marks belongs to an application; 0 when it doesn't. The program counts least,
// since an interpreter runs many applications.
int resemblance(const InstalledApplication& application, const QStringList& classes, const QString& program)
{
    if (application.runsInTerminal) // whose window it is then
        return 0;
    const QString identifier = comparableApplicationIdentifier(application.identifier);
    for (const QString& name : classes) {
        if (application.windowClass.compare(name, Qt::CaseInsensitive) == 0)
            return 4;
        if (identifier == comparableApplicationIdentifier(name))
            return 3;
    }
    const QString ownProgram = QFileInfo(application.program).fileName();
    if (ownProgram.isEmpty())
        return 0;
    if (classes.contains(ownProgram, Qt::CaseInsensitive))
        return 2;
    return ownProgram == program ? 1 : 0;
}

using Applications = QList<InstalledApplication>;

void identify(ApplicationWindow& window, X11::Connection& connection, const Applications& applications)
{
    // "instance\0class\0": the class names the application, the instance often its program
    QStringList classes =
        QString::fromUtf8(connection.property(window.id, "WM_CLASS")).split(u'\0', Qt::SkipEmptyParts);
    std::reverse(classes.begin(), classes.end());
    window.applicationIdentifier = window.applicationName = window.windowClass = classes.value(0);

    const QString declared = QString::fromUtf8(connection.property(window.id, "_GTK_APPLICATION_ID"));
    const QString inSandbox = Sandbox::application(clientProcess(window.id, connection).value_or(0));
    for (const QString& identifier : {inSandbox, declared}) {
        if (const auto application = InstalledApplications::find(identifier, applications)) {
            window.applicationIdentifier = application->identifier;
            window.applicationName = application->name;
            return;
        }
    }

    const QString program = QFileInfo(QFileInfo(u"/proc/%1/exe"_s.arg(window.processID)).symLinkTarget()).fileName();
    int best = 0;
    for (const InstalledApplication& application : applications) {
        // Among equals, the one that people see in menus.
        const int found = 2 * resemblance(application, classes, program) + int(application.isListed);
        if (found > std::max(best, 1)) {
            best = found;
            window.applicationIdentifier = application.identifier;
            window.applicationName = application.name;
        }
    }
}

ApplicationWindow described(
    quint32 window, X11::Connection& connection, const Applications& applications = InstalledApplications::all())
{
    const auto processOf = [&](quint32 id) { return connection.number(id, "_NET_WM_PID").value_or(0); };
    const quint32 mainID = mainWindow(window, connection);
    ApplicationWindow main{mainID, processOf(mainID), {}, {}};
    identify(main, connection, applications);
    return {window, processOf(window), main.applicationIdentifier, main.applicationName, main.windowClass};
}

// What a look at the desktop finds; nothing without one.
template <typename Look>
auto found(Look look) -> std::invoke_result_t<Look, X11::Connection&>
{
    try {
        return look(*X11::KeptConnection());
    } catch (const Error<DesktopError>&) {
        return {};
    }
}

std::optional<ApplicationWindow> described(
    std::optional<quint32> (*find)(X11::Connection&), Applications (*applications)() = InstalledApplications::all)
{
    return found([=](X11::Connection& connection) {
        const auto window = find(connection);
        return window ? std::optional(described(*window, connection, applications())) : std::nullopt;
    });
}

std::optional<ApplicationWindow> orNative(const std::optional<ApplicationWindow>& active)
{
    return active || !isWaylandDesktop() ? active : std::optional(ApplicationWindow{.isNative = true});
}

}

std::optional<ApplicationWindow> ApplicationWindows::active() { return orNative(described(activeWindow)); }

std::optional<ApplicationWindow> ApplicationWindows::activeAtOnce()
{
    return orNative(described(activeWindow, InstalledApplications::lastSeen));
}

ApplicationWindow ApplicationWindows::identified(const ApplicationWindow& window)
{
    const auto isOpenOrNothing = [&](X11::Connection& connection) {
        return isViewable(window.id, connection) ? std::optional(described(window.id, connection)) : std::nullopt;
    };
    return found(isOpenOrNothing).value_or(window);
}

std::optional<ApplicationWindow> ApplicationWindows::sourceOfClipboard() { return described(copyingWindow); }

QList<ApplicationWindow> ApplicationWindows::all()
{
    return found([](X11::Connection& connection) {
        QList<ApplicationWindow> fromTheTop;
        for (const quint32 window : connection.numbers(connection.root(), "_NET_CLIENT_LIST_STACKING")) {
            if (isForWork(window, connection))
                fromTheTop.prepend(described(window, connection));
        }
        return fromTheTop;
    });
}

std::optional<ApplicationWindow> ApplicationWindows::ofApplication(const QString& identifier)
{
    const QString wanted = comparableApplicationIdentifier(identifier);
    QList<ApplicationWindow> windows = all();
    windows.removeIf([&](const ApplicationWindow& window) {
        return comparableApplicationIdentifier(window.applicationIdentifier) != wanted;
    });
    const auto front = std::ranges::find_if(windows, isOnScreen);
    if (front != windows.end())
        return *front;
    return windows.isEmpty() ? std::nullopt : std::optional(windows.first());
}

QString ApplicationWindows::title(const ApplicationWindow& window)
{
    return found([&](X11::Connection& connection) {
        const QByteArray title = connection.property(window.id, "_NET_WM_NAME");
        return title.isEmpty() ? QString::fromLatin1(connection.property(window.id, "WM_NAME"))
                               : QString::fromUtf8(title);
    });
}

bool ApplicationWindows::isWallpaper(const ApplicationWindow& window)
{
    return found([&](X11::Connection& connection) { return typeOf(window.id, connection) == "DESKTOP"; });
}

bool ApplicationWindows::isOnScreen(const ApplicationWindow& window)
{
    return found([&](X11::Connection& connection) {
        // KWin hides none of other workspaces from X11, and GNOME not even minimized ones.
        return isViewable(window.id, connection) && !isMinimized(window.id, connection)
            && !::isOnAnotherWorkspace(window.id, connection);
    });
}

bool ApplicationWindows::isOnAnotherWorkspace(const ApplicationWindow& window)
{
    return found([&](X11::Connection& connection) { return ::isOnAnotherWorkspace(window.id, connection); });
}

std::optional<quint32> ApplicationWindows::workspace()
{
    return found([](X11::Connection& connection) {
        return isWaylandDesktop() ? std::nullopt : connection.number(connection.root(), "_NET_CURRENT_DESKTOP");
    });
}

bool ApplicationWindows::isWorkspaceInUse()
{
    return found([](X11::Connection& connection) {
        const auto active = activeWindow(connection);
        const auto hasOnlyComeAlong = [&](quint32 window) { // Xfce's window manager doesn't give it the keyboard
            return window != active && connection.number(window, "_NET_WM_DESKTOP") == onAllDesktops;
        };
        const auto isHere = [&](quint32 window) { // though the window manager may not have shown it yet
            return isForWork(window, connection) && !isMinimized(window, connection)
                && !::isOnAnotherWorkspace(window, connection) && !hasOnlyComeAlong(window);
        };
        return std::ranges::any_of(connection.numbers(connection.root(), "_NET_CLIENT_LIST"), isHere);
    });
}

bool ApplicationWindows::countsAsShown(const ApplicationWindow& window)
{
    return found([&](X11::Connection& connection) {
        return connection.numbers(connection.root(), "_NET_CLIENT_LIST").contains(window.id)
            && !isMinimized(window.id, connection);
    });
}

bool ApplicationWindows::hasComeSince(const ApplicationWindow& other, const ApplicationWindow& window)
{
    return found([&](X11::Connection& connection) {
        const auto fromTheFirst = connection.numbers(connection.root(), "_NET_CLIENT_LIST");
        const auto place = fromTheFirst.indexOf(other.id);
        return place >= 0 && fromTheFirst.indexOf(window.id, place) > place;
    });
}

bool ApplicationWindows::isOpen(const ApplicationWindow& window)
{
    return found([&](X11::Connection& connection) {
        if (connection.number(window.id, "WM_STATE").value_or(0) == 0)
            return false;
        const quint32 processID = connection.number(window.id, "_NET_WM_PID").value_or(0);
        const auto isOfSameApplication = [&] {
            return described(window.id, connection).applicationIdentifier == window.applicationIdentifier;
        };
        return processID == window.processID && (processID != 0 || isOfSameApplication());
    });
}

bool ApplicationWindows::hasAny(qint64 processID)
{
    return found([&](X11::Connection& connection) {
        const auto windows = connection.numbers(connection.root(), "_NET_CLIENT_LIST");
        return std::ranges::any_of(
            windows, [&](quint32 window) { return clientProcess(window, connection) == processID; });
    });
}

qint64 ApplicationWindows::processBehind(const ApplicationWindow& window)
{
    if (window.isNative)
        return FocusedText::processBefore();
    return found([&](X11::Connection& connection) { return clientProcess(window.id, connection); }).value_or(0);
}

void ApplicationWindows::activate(const ApplicationWindow& window)
{
    if (window.isNative)
        return;
    X11::KeptConnection()->askWindowManager(window.id, "_NET_ACTIVE_WINDOW", {onBehalfOfTheUser, XCB_CURRENT_TIME});
}

void ApplicationWindows::giveKeyboard(const ApplicationWindow& window)
{
    const X11::KeptConnection connection;
    xcb_set_input_focus(*connection, XCB_INPUT_FOCUS_PARENT, window.id, XCB_CURRENT_TIME);
    xcb_flush(*connection);
}

// They say that they know _NET_ACTIVE_WINDOW, and only mark the window as urgent. What they don't claim is to bring one
// to the workspace in use.
bool ApplicationWindows::isKeyboardForNewOnes()
{
    return found([](X11::Connection& connection) {
        const auto known = connection.numbers(connection.root(), "_NET_SUPPORTED");
        return !known.isEmpty() && !known.contains(connection.atom("_NET_WM_DESKTOP"));
    });
}

std::optional<quint32> ApplicationWindows::withKeyboard()
{
    return found([](X11::Connection& connection) {
        const auto focus = connection.reply(xcb_get_input_focus_reply, xcb_get_input_focus(connection));
        const bool isWindow =
            focus && connection.client(focus->focus) != 0 && !connection.isOfWindowManager(focus->focus);
        return isWindow ? std::optional(focus->focus) : std::nullopt;
    });
}

bool ApplicationWindows::isKeyboardHere(const ApplicationWindow& window)
{
    return found([&](X11::Connection& connection) {
        const auto holder = withKeyboard();
        return holder && connection.client(*holder) == connection.client(window.id);
    });
}

void ApplicationWindows::minimize(const ApplicationWindow& window)
{
    constexpr quint32 iconic = 3;
    const X11::KeptConnection connection;
    if (!connection->numbers(window.id, "_NET_WM_STATE").contains(connection->atom("_NET_WM_STATE_SKIP_TASKBAR")))
        connection->askWindowManager(window.id, "WM_CHANGE_STATE", {iconic});
}

bool ApplicationWindows::isActive(const ApplicationWindow& window)
{
    return found([&](X11::Connection& connection) {
        return activeWindow(connection) == (window.isNative ? std::nullopt : std::optional(window.id));
    });
}

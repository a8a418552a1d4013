#include "Applications/StartToken.h"

#include "Wayland/ActivationToken.h"
#include "Wayland/WaylandDesktop.h"
#include "X11/QtRequests.h"

#include <chrono>

QByteArray startToken()
{
    using namespace std::chrono;
    // Qt tells the window manager when the user has pressed a key. Xfce's gives nobody the keyboard for a time before
    // it has heard that.
    X11::waitForQt();
    // Programs on X11 take the time from its end, and compare it with the server's, which counts by this clock too.
    const auto now = duration_cast<milliseconds>(steady_clock::now().time_since_epoch()).count();
    const QByteArray ours = "dravlin_TIME" + QByteArray::number(quint32(now));
    return isWaylandDesktop() ? Wayland::activationToken(ours) : ours;
}

#include "Applications/StartToken.h"

#include "Wayland/ActivationToken.h"
#include "Wayland/WaylandDesktop.h"

#include <chrono>

QByteArray startToken()
{
    using namespace std::chrono;
    // Programs on X11 take the time from its end, and compare it with the server's, which counts by this clock too.
    const auto now = duration_cast<milliseconds>(steady_clock::now().time_since_epoch()).count();
    const QByteArray ours = "dravlin_TIME" + QByteArray::number(quint32(now));
    return isWaylandDesktop() ? Wayland::activationToken(ours) : ours;
}

#pragma once

#include <QByteArray>

#include <wayland-client.h>

namespace Wayland {

// With it in XDG_ACTIVATION_TOKEN, a program that is started, or runs already, may come to the front. GNOME lets us
// choose it. KWin gives one to a program without a native window, if an installed desktop entry has that program's path
// and asks for the list of windows. Else it is empty.
QByteArray activationToken(const QByteArray& ours);

// The protocol behind it, as far as it is needed.
struct ActivationProtocol {
    enum ManagerRequest { getToken = 1 };
    enum TokenRequest { setSerial = 0, commit = 3 };
    enum GnomeRequest { startIsOver = 1, startBegins = 3 };
    static const wl_interface manager, token, gnome;
    static constexpr char listOfWindows[] = "org_kde_plasma_window_management"; // only trusted programs see it
};

}

#include "Desktop/WindowOwner.h"

#include "X11/KeptConnection.h"

void keepInFrontOf(const ApplicationWindow& owner, const ApplicationWindow& window)
{
    const X11::KeptConnection connection;
    xcb_change_property(
        *connection, XCB_PROP_MODE_REPLACE, window.id, XCB_ATOM_WM_TRANSIENT_FOR, XCB_ATOM_WINDOW, 32, 1, &owner.id);
    xcb_flush(*connection);
}

#include "Desktop/Pointer.h"

#include "X11/KeptConnection.h"

bool Pointer::isPressed()
{
    constexpr int anyButton = XCB_BUTTON_MASK_1 | XCB_BUTTON_MASK_2 | XCB_BUTTON_MASK_3;
    try {
        const X11::KeptConnection connection;
        const auto pointer =
            connection->reply(xcb_query_pointer_reply, xcb_query_pointer(*connection, connection->root()));
        return pointer && (pointer->mask & anyButton) != 0;
    } catch (const Error<DesktopError>&) {
        return false;
    }
}

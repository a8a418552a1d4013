#pragma once

#include <gio/gio.h>

namespace GLib {

// Asks a service of the user's session to do something, and answers whether it does. It may have to start for that: one
// that is slow is still on its way.
bool askSessionService(
    const char* service, const char* path, const char* interface, const char* method, GVariant* arguments);

}

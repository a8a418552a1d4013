#pragma once

#include "GLib/Objects.h"

namespace GLib {

// What a service of the user's session answers, or null where it refuses. It may have to start for that: one that is
// slow is still on its way, and its answer is empty.
Owned<GVariant> askSessionService(
    const char* service, const char* path, const char* interface, const char* method, GVariant* arguments);

}

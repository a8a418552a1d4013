#pragma once

#include "GLib/Objects.h"

namespace GLib {

// Null where the desktop doesn't know this setting. Asking for it would end the process. Some schemas want a path.
Owned<GSettings> settings(const char* schema, const char* key, const char* path = nullptr);

}

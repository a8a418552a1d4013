#pragma once

#include "GLib/Objects.h"

// Where nobody has chosen an application for a kind of file, KDE takes the one that calls itself the fittest, and GLib
// the first one. What a double-click opens in Kate would then open in LibreOffice.
namespace KdeChoice {

// Null where GLib knows better, as on every other desktop. They block, and may come from any thread.
GLib::Owned<GAppInfo> forFile(GFile*);
GLib::Owned<GAppInfo> forType(const char* type);

}

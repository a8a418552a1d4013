#pragma once

#include <QString>

// Whether the user's desktop calls itself so, maybe among other names: "GNOME", "KDE", "XFCE".
inline bool isDesktop(QLatin1StringView name) { return qEnvironmentVariable("XDG_CURRENT_DESKTOP").contains(name); }

#pragma once

#include <QVariantMap>

namespace X11 {

// What the desktop tells all programs: names such as "Net/ThemeName", each with a text or a number. Empty where it
// tells nothing; throws DesktopError::notReachable.
QVariantMap desktopSettings();

}

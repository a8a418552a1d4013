#pragma once

#include <QString>

namespace Notification {

// Leaves it to the desktop how it shows a sentence to whoever works in another program. False where it has no way.
bool show(const QString& message);

}

#pragma once

#include <QString>

namespace Notification {

// Leaves it to the desktop how it shows a sentence to whoever works in another program. False where it has no way. For
// the background, since the desktop may take a second to answer.
bool show(const QString& message);

}

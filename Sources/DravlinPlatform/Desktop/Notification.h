#pragma once

#include <QString>

#include <chrono>

namespace Notification {

// Leaves it to the desktop how it shows a sentence to whoever works in another program. False where it has no way, or
// doesn't answer in time. For the background.
bool show(const QString& message, std::chrono::milliseconds patience = std::chrono::seconds(1));

}

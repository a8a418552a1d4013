#pragma once

#include <chrono>
#include <functional>
#include <stop_token>

namespace Pointer {

// Whether a mouse button is down, over whichever program. Not over a Wayland desktop's own windows, and not while a
// second click may come that is dropped.
bool isPressed();

// Work that keeps the next click from all programs if it makes a double-click of the last one: within the interval, and
// no further away than the distance in pixels. So too a third one that follows. Any other click arrives, and ends this.
std::function<void(std::stop_token)> droppingOfSecondClick(std::chrono::milliseconds interval, int distance);

}

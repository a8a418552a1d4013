#pragma once

namespace Pointer {

// Whether a mouse button is down, over whichever program. Not over a Wayland desktop's own windows.
bool isPressed();

}

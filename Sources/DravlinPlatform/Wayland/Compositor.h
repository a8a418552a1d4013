#pragma once

namespace Wayland {

// Returns once the compositor has dealt with all that it was told before, by whatever program, XWayland among them.
void awaitCompositor();

}

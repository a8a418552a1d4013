#include "Wayland/Compositor.h"

#include <memory>

#include <wayland-client.h>

void Wayland::awaitCompositor()
{
    const std::unique_ptr<wl_display, decltype(&wl_display_disconnect)> display(
        wl_display_connect(nullptr), wl_display_disconnect);
    if (display)
        wl_display_roundtrip(display.get());
}

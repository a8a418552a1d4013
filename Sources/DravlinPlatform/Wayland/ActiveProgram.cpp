#include "Wayland/ActiveProgram.h"

#include "Wayland/Object.h"

#include <algorithm>
#include <span>
#include <vector>

using namespace Wayland;
using Protocol = WindowListProtocol;

namespace {

const wl_interface* nothing[1] = {};
const wl_interface* newWindow[1] = {&Protocol::window};
const wl_interface* display[1] = {&wl_output_interface};
const wl_message listEvents[2] = {{"toplevel", "n", newWindow}, {"finished", "", nothing}};
const wl_message windowEvents[7] = {{"title", "s", nothing}, {"app_id", "s", nothing}, {"output_enter", "o", display},
    {"output_leave", "o", display}, {"state", "a", nothing}, {"done", "", nothing}, {"closed", "", nothing}};

struct Window {
    Object object;
    QByteArray program;
    bool isActive = false;

    void onEvent(quint32 event, const wl_argument* arguments)
    {
        if (event == Protocol::program)
            program = arguments[0].s;
        if (event != Protocol::state)
            return;
        const std::span states(
            static_cast<const quint32*>(arguments[0].a->data), arguments[0].a->size / sizeof(quint32));
        isActive = std::ranges::find(states, Protocol::active) != states.end();
    }
};

struct Desktop {
    Object registry, list;
    std::vector<std::unique_ptr<Window>> windows;

    void onRegistry(quint32 event, const wl_argument* arguments)
    {
        constexpr quint32 global = 0;
        if (event == global && QByteArrayView(arguments[1].s) == Protocol::list.name)
            list = listenTo<&Desktop::onList>(
                wl_registry_bind(reinterpret_cast<wl_registry*>(registry.get()), arguments[0].u, &Protocol::list, 1),
                this);
    }
    void onList(quint32 event, const wl_argument* arguments)
    {
        if (event != Protocol::newWindow)
            return;
        Window& window = *windows.emplace_back(std::make_unique<Window>());
        window.object = listenTo<&Window::onEvent>(arguments[0].o, &window);
    }
};

}

const wl_interface Protocol::list{"zwlr_foreign_toplevel_manager_v1", 1, 0, nullptr, 2, listEvents};
const wl_interface Protocol::window{"zwlr_foreign_toplevel_handle_v1", 1, 0, nullptr, 7, windowEvents};

QByteArray Wayland::activeProgram()
{
    const std::unique_ptr<wl_display, decltype(&wl_display_disconnect)> connection(
        wl_display_connect(nullptr), wl_display_disconnect);
    if (!connection)
        return {};
    Desktop desktop;
    desktop.registry = listenTo<&Desktop::onRegistry>(wl_display_get_registry(connection.get()), &desktop);
    wl_display_roundtrip(connection.get());
    if (desktop.list)
        wl_display_roundtrip(connection.get());
    const auto active = std::ranges::find_if(desktop.windows, &Window::isActive);
    return active == desktop.windows.end() ? QByteArray() : (*active)->program;
}

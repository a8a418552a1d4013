#pragma once

#include <QtGlobal>

#include <memory>

#include <wayland-client.h>

namespace Wayland {

struct Forget {
    void operator()(wl_proxy* object) const { wl_proxy_destroy(object); }
};
// Something of the compositor's that we talk to.
using Object = std::unique_ptr<wl_proxy, Forget>;

// Hands its events to that method of the listener, with their number and arguments.
template <auto handle, typename Listener>
Object listenTo(void* object, Listener* listener)
{
    const auto dispatch = [](const void* self, void*, quint32 event, const wl_message*, wl_argument* arguments) {
        (static_cast<Listener*>(const_cast<void*>(self))->*handle)(event, arguments);
        return 0;
    };
    Object owned(static_cast<wl_proxy*>(object));
    wl_proxy_add_dispatcher(owned.get(), dispatch, listener, nullptr);
    return owned;
}

}

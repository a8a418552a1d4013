#pragma once

#include <gio/gio.h>

#include <memory>

namespace GLib {

struct Unreference {
    void operator()(gpointer object) const { g_object_unref(object); }
};
template <typename Object>
using Owned = std::unique_ptr<Object, Unreference>;

// Null where the desktop has none.
inline Owned<GDBusConnection> sessionBus(GCancellable* cancellable = nullptr)
{
    Owned<GDBusConnection> bus(g_bus_get_sync(G_BUS_TYPE_SESSION, cancellable, nullptr));
    if (bus)
        g_dbus_connection_set_exit_on_close(bus.get(), false); // we may outlive it
    return bus;
}

}

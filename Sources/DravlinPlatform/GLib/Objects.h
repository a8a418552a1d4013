#pragma once

#include <QString>

#include <gio/gio.h>

#include <memory>

namespace GLib {

struct Unreference {
    void operator()(gpointer object) const { g_object_unref(object); }
    void operator()(GVariant* value) const { g_variant_unref(value); }
};
template <typename Object>
using Owned = std::unique_ptr<Object, Unreference>;

// A text that GLib leaves to us to free.
inline QString taken(char* text)
{
    const std::unique_ptr<char, decltype(&g_free)> owner(text, g_free);
    return QString::fromUtf8(text);
}

// Null where there is none.
inline Owned<GDBusConnection> bus(GBusType type, GCancellable* cancellable = nullptr)
{
    Owned<GDBusConnection> connection(g_bus_get_sync(type, cancellable, nullptr));
    if (connection)
        g_dbus_connection_set_exit_on_close(connection.get(), false); // we may outlive it
    return connection;
}
inline Owned<GDBusConnection> sessionBus(GCancellable* cancellable = nullptr)
{
    return bus(G_BUS_TYPE_SESSION, cancellable);
}

}

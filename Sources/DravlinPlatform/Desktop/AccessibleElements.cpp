#include "Desktop/AccessibleElements.h"

#include "X11/DesktopError.h"

namespace {

constexpr const char* accessibleInterface = "org.a11y.atspi.Accessible";

}

AccessibleElements::AccessibleElements(std::chrono::milliseconds patience)
    : m_deadline(patience), m_bus(GLib::sessionBus())
{
    const Value reply = call({"org.a11y.Bus", "/org/a11y/bus"}, "org.a11y.Bus", "GetAddress", "(s)");
    const auto flags = GDBusConnectionFlags(
        G_DBUS_CONNECTION_FLAGS_AUTHENTICATION_CLIENT | G_DBUS_CONNECTION_FLAGS_MESSAGE_BUS_CONNECTION);
    m_bus.reset(
        g_dbus_connection_new_for_address_sync(firstOf<const char*>(reply, "&s"), flags, nullptr, nullptr, nullptr));
}

AccessibleElements::AccessibleElements(std::chrono::milliseconds patience, GDBusConnection* bus)
    : m_deadline(patience), m_bus(G_DBUS_CONNECTION(g_object_ref(bus)))
{
}

QList<AccessibleElements::Element> AccessibleElements::applications(qint64 processID)
{
    QList<Element> found = children({"org.a11y.atspi.Registry", "/org/a11y/atspi/accessible/root"});
    found.removeIf([&](const Element& application) { return processOf(application) != processID; });
    return found;
}

qint64 AccessibleElements::processOf(const Element& element)
{
    const Value reply = call({"org.freedesktop.DBus", "/org/freedesktop/DBus"}, "org.freedesktop.DBus",
        "GetConnectionUnixProcessID", "(u)", g_variant_new("(s)", element.program.constData()));
    return firstOf<quint32>(reply, "u");
}

quint32 AccessibleElements::stateOf(const Element& element)
{
    const Value reply = call(element, accessibleInterface, "GetState", "(au)");
    const Value words(g_variant_get_child_value(reply.get(), 0));
    return g_variant_n_children(words.get()) == 0 ? 0 : firstOf<quint32>(words, "u");
}

std::optional<AccessibleElements::Element> AccessibleElements::focusedIn(const Element& application)
{
    for (const State onScreen : {showing, visible}) { // GTK 4 says of a whole window alone that it shows
        QList<Element> open = children(application);
        while (!open.isEmpty()) {
            const Element element = open.takeLast();
            const quint32 state = stateOf(element);
            if (state & focused)
                return element;
            const bool mayHaveMillions = state & managesDescendants; // a table's cells
            if ((state & onScreen) && !mayHaveMillions)
                open += children(element);
        }
    }
    return std::nullopt;
}

bool AccessibleElements::isTerminal(const Element& element)
{
    constexpr quint32 terminal = 60;
    return firstOf<quint32>(call(element, accessibleInterface, "GetRole", "(u)"), "u") == terminal;
}

QList<AccessibleElements::Element> AccessibleElements::children(const Element& element)
{
    const Value reply = call(element, accessibleInterface, "GetChildren", "(a(so))");
    const Value list(g_variant_get_child_value(reply.get(), 0));
    QList<Element> found;
    for (std::size_t index = 0; index < g_variant_n_children(list.get()); ++index) {
        const char* program = nullptr;
        const char* path = nullptr;
        g_variant_get_child(list.get(), index, "(&s&o)", &program, &path);
        if (g_dbus_is_name(program))
            found.append(Element{program, path});
    }
    return found;
}

AccessibleElements::Value AccessibleElements::call(
    const Element& element, const char* interface, const char* method, const char* replyType, GVariant* arguments)
{
    const Value held(arguments ? g_variant_ref_sink(arguments) : nullptr);
    Value reply;
    if (m_bus && !m_deadline.hasExpired()) {
        reply.reset(g_dbus_connection_call_sync(m_bus.get(), element.program.constData(), element.path.constData(),
            interface, method, arguments, G_VARIANT_TYPE(replyType), G_DBUS_CALL_FLAGS_NO_AUTO_START,
            std::max(int(m_deadline.remainingTime()), 1), nullptr, nullptr));
    }
    if (!reply)
        throw Error(DesktopError::noAnswer);
    return reply;
}

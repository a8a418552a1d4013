#include "Desktop/Displays.h"

#include "GLib/Objects.h"
#include "Wayland/WaylandDesktop.h"
#include "X11/Connection.h"

#include <xcb/randr.h>

using namespace Qt::StringLiterals;
using X11::Connection;

namespace {

// What is left of a display beside a panel, which asks for a strip along an edge of all displays taken together. The
// strip of a panel between two displays runs through the whole of the outer one, which isn't meant then.
WindowRect beside(const QList<quint32>& strip, const WindowRect& display, const WindowRect& allDisplays)
{
    // The list first tells how wide the strip is along each edge, and then for each edge where it begins and ends.
    enum Edge { left, right, top, bottom };
    const auto meets = [&](Edge edge, double from, double to) {
        return strip[4 + 2 * edge] < to && strip[5 + 2 * edge] >= from;
    };
    const auto within = [](double place, double from, double to) { return from < place && place < to; };

    double x = display.x, y = display.y, maxX = display.maxX(), maxY = display.maxY();
    if (meets(left, y, maxY) && within(strip[left], x, maxX))
        x = strip[left];
    if (meets(right, y, maxY) && within(allDisplays.width - strip[right], x, maxX))
        maxX = allDisplays.width - strip[right];
    if (meets(top, x, maxX) && within(strip[top], y, maxY))
        y = strip[top];
    if (meets(bottom, x, maxX) && within(allDisplays.height - strip[bottom], y, maxY))
        maxY = allDisplays.height - strip[bottom];
    return {x, y, maxX - x, maxY - y};
}

// No panels take more of a display. What tells of a smaller rest means another display, or another scale.
constexpr double leastShare = 0.8;

// KDE's panels on Wayland, which know the display by the name of its connector. Older desktops give X11 other names.
std::optional<WindowRect> besidePlasmaPanels(const WindowRect& display, const QString& connector)
{
    constexpr int patienceInMilliseconds = 300;
    const auto bus = connector.startsWith("XWAYLAND"_L1) ? nullptr : GLib::sessionBus();
    if (!bus)
        return std::nullopt;
    const GLib::Owned<GVariant> answer(g_dbus_connection_call_sync(bus.get(), "org.kde.plasmashell", "/StrutManager",
        "org.kde.PlasmaShell.StrutManager", "availableScreenRect", g_variant_new("(s)", qUtf8Printable(connector)),
        G_VARIANT_TYPE("((iiii))"), G_DBUS_CALL_FLAGS_NO_AUTO_START, patienceInMilliseconds, nullptr, nullptr));
    if (!answer)
        return std::nullopt;
    gint32 x = 0, y = 0, width = 0, height = 0;
    g_variant_get(answer.get(), "((iiii))", &x, &y, &width, &height);
    const WindowRect free{double(x), double(y), double(width), double(height)};
    const bool isMost = free.intersectionArea(display) >= leastShare * display.area();
    return isMost && free.area() <= display.area() ? std::optional(free) : std::nullopt;
}

// A Wayland desktop's own panels ask X11 for nothing, but KDE's window manager tells what they leave of all displays
// taken together. A panel of another display may take a whole part of this one, and after a change of scale the answer
// is old for a while.
WindowRect besideNativePanels(const WindowRect& display, Connection& connection)
{
    const QList<quint32> area = connection.numbers(connection.root(), "_NET_WORKAREA"); // of each workspace, all alike
    if (area.size() < 4)
        return display;
    const WindowRect all{double(area[0]), double(area[1]), double(area[2]), double(area[3])};
    const double x = std::max(display.x, all.x), maxX = std::min(display.maxX(), all.maxX());
    const double y = std::max(display.y, all.y), maxY = std::min(display.maxY(), all.maxY());
    const bool isMost = all.intersectionArea(display) >= leastShare * display.area();
    return isMost ? WindowRect{x, y, maxX - x, maxY - y} : display;
}

WindowRect visibleFrame(
    const WindowRect& display, const QString& connector, Displays::Sources sources, Connection& connection)
{
    // GNOME's bar is no window that could ask for a strip.
    const quint32 desktop = connection.number(connection.root(), "_NET_CURRENT_DESKTOP").value_or(0);
    const QList<quint32> areas =
        connection.numbers(connection.root(), "_GTK_WORKAREAS_D" + QByteArray::number(desktop));
    for (qsizetype place = 0; place + 4 <= areas.size(); place += 4) {
        const WindowRect area{
            double(areas[place]), double(areas[place + 1]), double(areas[place + 2]), double(areas[place + 3])};
        if (area.intersectionArea(display) > 0)
            return area;
    }

    WindowRect free = display;
    const auto root = connection.reply(xcb_get_geometry_reply, xcb_get_geometry(connection, connection.root()));
    for (const quint32 window : connection.numbers(connection.root(), "_NET_CLIENT_LIST")) {
        const QList<quint32> strip = connection.numbers(window, "_NET_WM_STRUT_PARTIAL");
        if (strip.size() == 12 && root)
            free = beside(strip, free, {0, 0, double(root->width), double(root->height)});
    }
    if (!isWaylandDesktop())
        return free;
    const auto told = sources == Displays::Sources::all ? besidePlasmaPanels(display, connector) : std::nullopt;
    return told ? *told : besideNativePanels(free, connection);
}

// As its maker calls it: "DELL U2720Q". Empty where the display doesn't tell.
QString productName(xcb_randr_output_t output, Connection& connection)
{
    constexpr quint32 lengthInWords = 32;
    const auto reply = connection.reply(xcb_randr_get_output_property_reply,
        xcb_randr_get_output_property(
            connection, output, connection.atom("EDID"), XCB_ATOM_ANY, 0, lengthInWords, false, false));
    if (!reply)
        return {};
    const QByteArray description(reinterpret_cast<const char*>(xcb_randr_get_output_property_data(reply.get())),
        xcb_randr_get_output_property_data_length(reply.get()));
    const QByteArray mark("\0\0\0\xFC\0", 5);
    const qsizetype found = description.indexOf(mark);
    return found < 0 ? QString() : QString::fromLatin1(description.mid(found + mark.size(), 13)).section(u'\n', 0, 0);
}

}

QList<WindowDisplayGeometry> Displays::all(Sources sources)
{
    Connection connection;
    const auto reply =
        connection.reply(xcb_randr_get_monitors_reply, xcb_randr_get_monitors(connection, connection.root(), true));
    QList<WindowDisplayGeometry> displays;
    if (!reply)
        return displays;
    for (auto next = xcb_randr_get_monitors_monitors_iterator(reply.get()); next.rem > 0;
         xcb_randr_monitor_info_next(&next)) {
        const xcb_randr_monitor_info_t& monitor = *next.data;
        const QString connector = QString::fromUtf8(connection.atomNames({monitor.name}).value(0));
        const QString product = monitor.nOutput > 0
            ? productName(xcb_randr_monitor_info_outputs(&monitor)[0], connection).trimmed()
            : QString();
        const WindowRect frame{double(monitor.x), double(monitor.y), double(monitor.width), double(monitor.height)};
        // Another display at the same connector is another one.
        displays.append({.id = (connector + u' ' + product).trimmed(),
            .name = product.isEmpty() ? connector : product,
            .visibleFrame = visibleFrame(frame, connector, sources, connection),
            .isMain = monitor.primary != 0});
    }
    std::ranges::stable_partition(displays, &WindowDisplayGeometry::isMain);
    if (!displays.isEmpty())
        displays.first().isMain = true; // some desktops name none
    return displays;
}

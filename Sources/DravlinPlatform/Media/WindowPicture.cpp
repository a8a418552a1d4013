#include "Media/WindowPicture.h"

#include "X11/Connection.h"

#include <QRegion>

#include <span>
#include <xcb/composite.h>
#include <xcb/damage.h>

using namespace std::chrono_literals;

namespace {

// The window and all those inside it, by their places in it.
using Parts = QHash<xcb_window_t, QPoint>;

Parts partsOf(xcb_window_t window, const X11::Connection& connection)
{
    Parts parts{{window, {}}};
    for (QList<xcb_window_t> unvisited{window}; !unvisited.isEmpty();) {
        const auto tree = connection.reply(xcb_query_tree_reply, xcb_query_tree(connection, unvisited.takeFirst()));
        if (!tree)
            continue;
        const std::span children(xcb_query_tree_children(tree.get()), tree->children_len);
        for (const xcb_window_t child : children) {
            const auto place = connection.reply(
                xcb_translate_coordinates_reply, xcb_translate_coordinates(connection, child, window, 0, 0));
            if (place)
                parts[child] = {place->dst_x, place->dst_y};
            unvisited.append(child);
        }
    }
    return parts;
}

void dropEvents(const X11::Connection& connection)
{
    connection.reply(xcb_get_input_focus_reply, xcb_get_input_focus(connection)); // until now
    while (X11::Owned<xcb_generic_event_t>(xcb_poll_for_event(connection))) { }
}

// Whether the program has drawn all that it was asked to.
bool isDrawn(const Parts& parts, quint8 damageEvent, const X11::Connection& connection)
{
    QRegion missing;
    for (const QDeadlineTimer patience(1500ms); !patience.hasExpired();) {
        const auto event = connection.nextEvent(QDeadlineTimer(100ms)); // many draw in several steps
        if (!event && missing.isEmpty())
            break;
        const int type = event ? event->response_type & 0x7F : 0;
        if (type == XCB_EXPOSE) {
            const auto& asked = reinterpret_cast<const xcb_expose_event_t&>(*event);
            missing += QRect(asked.x, asked.y, asked.width, asked.height).translated(parts[asked.window]);
        } else if (type == damageEvent) {
            const auto& [x, y, width, height] = reinterpret_cast<const xcb_damage_notify_event_t&>(*event).area;
            missing -= QRect(x, y, width, height);
        }
    }
    return missing.isEmpty();
}

// Programs leave in the fourth byte of a pixel what they like, where Qt trusts that it is at least as high as the
// others, and crashes if it isn't.
void mendOpacity(QImage& picture)
{
    const bool isOpaque = !picture.hasAlphaChannel();
    const std::span pixels(reinterpret_cast<QRgb*>(picture.bits()), std::size_t(picture.width()) * picture.height());
    for (QRgb& pixel : pixels) {
        const int opacity = isOpaque ? 0xFF : std::max({qAlpha(pixel), qRed(pixel), qGreen(pixel), qBlue(pixel)});
        pixel = qRgba(qRed(pixel), qGreen(pixel), qBlue(pixel), opacity);
    }
}

QImage contentsOf(xcb_pixmap_t pixmap, const X11::Connection& connection)
{
    constexpr quint32 allPlanes = 0xFFFFFFFF;
    const auto size = connection.reply(xcb_get_geometry_reply, xcb_get_geometry(connection, pixmap));
    const auto data = size
        ? connection.reply(xcb_get_image_reply,
            xcb_get_image(connection, XCB_IMAGE_FORMAT_Z_PIXMAP, pixmap, 0, 0, size->width, size->height, allPlanes))
        : nullptr;
    if (!data || (data->depth != 24 && data->depth != 32))
        return {};
    QImage picture = QImage(xcb_get_image_data(data.get()), size->width, size->height,
        data->depth == 32 ? QImage::Format_ARGB32_Premultiplied : QImage::Format_RGB32)
                         .copy();
    mendOpacity(picture);
    return picture;
}

}

QImage pictureOfWindow(quint32 window)
{
    const X11::Connection connection; // whose end undoes all this
    const auto* const damage = xcb_get_extension_data(connection, &xcb_damage_id);
    if (!damage->present
        || !connection.reply(xcb_damage_query_version_reply, xcb_damage_query_version(connection, 1, 1))
        || !connection.reply(xcb_composite_query_version_reply, xcb_composite_query_version(connection, 0, 4)))
        throw Error(WindowPictureError::captureFailed);

    const Parts parts = partsOf(window, connection);
    for (auto part = parts.keyBegin(); part != parts.keyEnd(); ++part) {
        constexpr quint32 exposures = XCB_EVENT_MASK_EXPOSURE;
        xcb_change_window_attributes(connection, *part, XCB_CW_EVENT_MASK, &exposures);
    }
    xcb_damage_create(connection, xcb_generate_id(connection), window, XCB_DAMAGE_REPORT_LEVEL_RAW_RECTANGLES);
    dropEvents(connection);

    // From here on the window has pixels of its own. They begin with what its parent shows there, which is why this
    // must never be the frame: its parent shows all other windows.
    xcb_composite_redirect_window(connection, window, XCB_COMPOSITE_REDIRECT_AUTOMATIC);
    const xcb_pixmap_t pixels = xcb_generate_id(connection);
    const auto naming = xcb_composite_name_window_pixmap_checked(connection, window, pixels);
    // With the answer comes all that the program must draw anew, however busy the server is.
    const bool isNamed = !X11::Owned<xcb_generic_error_t>(xcb_request_check(connection, naming));
    const bool isWhole = isNamed && isDrawn(parts, quint8(damage->first_event + XCB_DAMAGE_NOTIFY), connection);
    const QImage picture = isWhole ? contentsOf(pixels, connection) : QImage();
    if (picture.isNull())
        throw Error(WindowPictureError::captureFailed);
    return picture;
}

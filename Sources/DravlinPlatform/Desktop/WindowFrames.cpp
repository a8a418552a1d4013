#include "Desktop/WindowFrames.h"

#include "X11/Connection.h"

#include <cmath>
#include <thread>

using namespace std::chrono_literals;
using X11::Connection;

namespace {

constexpr auto pause = 10ms;

// Left, right, top and bottom, as windows and window managers tell them. Zero where they don't.
using Margins = std::array<double, 4>;

struct Placement {
    WindowRect frame;
    Margins borders; // from the content to the frame; negative where the content holds a shadow of its own
    Margins shadows;

    bool operator==(const Placement&) const = default;
};

class Window {
public:
    explicit Window(quint32 id) : m_id(id) { }

    std::optional<Placement> placement()
    {
        const auto corner = m_connection.reply(
            xcb_translate_coordinates_reply, xcb_translate_coordinates(m_connection, m_id, m_connection.root(), 0, 0));
        const auto size = m_connection.reply(xcb_get_geometry_reply, xcb_get_geometry(m_connection, m_id));
        if (!corner || !size)
            return std::nullopt;
        const Margins shadows = margins("_GTK_FRAME_EXTENTS");
        Margins borders = margins("_NET_FRAME_EXTENTS");
        for (std::size_t side = 0; side < borders.size(); ++side)
            borders[side] -= shadows[side];
        const auto [left, right, top, bottom] = borders;
        return Placement{
            {corner->dst_x - left, corner->dst_y - top, size->width + left + right, size->height + top + bottom},
            borders, shadows};
    }

    // Window managers don't move what fills the screen.
    void leaveFullScreen()
    {
        const auto maximized = std::pair(atom("_NET_WM_STATE_MAXIMIZED_VERT"), atom("_NET_WM_STATE_MAXIMIZED_HORZ"));
        const quint32 fullScreen = atom("_NET_WM_STATE_FULLSCREEN");
        const auto fillsScreen = [&] {
            const QList<quint32> states = m_connection.numbers(m_id, "_NET_WM_STATE");
            return states.contains(maximized.first) || states.contains(maximized.second) || states.contains(fullScreen);
        };
        if (!fillsScreen())
            return;
        constexpr quint32 remove = 0;
        ask("_NET_WM_STATE", {remove, fullScreen, 0, onBehalfOfTheUser});
        ask("_NET_WM_STATE", {remove, maximized.first, maximized.second, onBehalfOfTheUser});
        for (const QDeadlineTimer patience(300ms); fillsScreen() && !patience.hasExpired();)
            std::this_thread::sleep_for(pause);
    }

    void requestFrame(const WindowRect& frame, const Placement& now)
    {
        constexpr quint32 northWestGravity = 1;
        constexpr quint32 allFour = 0xF00;
        const auto [left, right, top, bottom] = now.borders;
        const auto number = [](double value) { return quint32(qint32(value)); };
        ask("_NET_MOVERESIZE_WINDOW",
            {northWestGravity | allFour | onBehalfOfTheUser << 12, number(frame.x - now.shadows[0]),
                number(frame.y - now.shadows[2]), number(frame.width - left - right),
                number(frame.height - top - bottom)});
    }

    // How it stands once it has changed and then rested. As before, where nothing happens in time.
    std::optional<Placement> settledPlacement(const Placement& before, std::chrono::milliseconds patience)
    {
        constexpr auto rest = 60ms;
        const QDeadlineTimer end(2s); // a window may move by itself
        std::optional<Placement> last = before;
        for (QDeadlineTimer quiet(patience); last && !quiet.hasExpired() && !end.hasExpired();) {
            std::this_thread::sleep_for(pause);
            const auto now = placement();
            if (now != last)
                quiet.setRemainingTime(rest);
            last = now;
        }
        return last;
    }

    // The frame that the window's own rules let it have in place of that one. Nothing when its size is fixed to
    // another.
    std::optional<WindowRect> allowedFrame(const WindowRect& frame, const Placement& now)
    {
        const auto [left, right, top, bottom] = now.borders;
        const QList<quint32> rules = m_connection.numbers(m_id, "WM_NORMAL_HINTS");
        const Limits widths = limits(rules, 0), heights = limits(rules, 1);
        const WindowRect allowed{frame.x, frame.y, widths.nearest(frame.width - left - right) + left + right,
            heights.nearest(frame.height - top - bottom) + top + bottom};
        const bool isOtherSize = allowed.width != frame.width || allowed.height != frame.height;
        return widths.areFixed() && heights.areFixed() && isOtherSize ? std::nullopt : std::optional(allowed);
    }

private:
    static constexpr quint32 onBehalfOfTheUser = 2;

    // Which lengths the content of a window may have, along one axis.
    struct Limits {
        double least, greatest, base, step;

        bool areFixed() const { return least == greatest; }
        double nearest(double wanted) const
        {
            const double length = std::min(wanted, greatest);
            return std::max(length - std::fmod(length - base, step), least);
        }
    };

    // From a list that begins with a bit for each rule that is set. Then each has a place for either axis.
    static Limits limits(const QList<quint32>& rules, int axis)
    {
        const auto rule = [&](quint32 bit, qsizetype place, double otherwise) {
            return rules.value(0) & bit ? double(rules.value(place + axis)) : otherwise;
        };
        const double least = rule(1 << 4, 5, 1);
        return {.least = least,
            .greatest = rule(1 << 5, 7, HUGE_VAL),
            .base = rule(1 << 8, 15, least),
            .step = std::max(rule(1 << 6, 9, 1), 1.0)};
    }

    Margins margins(const QByteArray& property)
    {
        const QList<quint32> found = m_connection.numbers(m_id, property);
        return {double(found.value(0)), double(found.value(1)), double(found.value(2)), double(found.value(3))};
    }

    quint32 atom(const QByteArray& name) { return m_connection.atom(name); }
    void ask(const QByteArray& message, const std::array<quint32, 5>& data)
    {
        m_connection.askWindowManager(m_id, message, data);
    }

    const quint32 m_id;
    Connection m_connection;
};

}

std::optional<WindowRect> WindowFrames::frame(const ApplicationWindow& window)
{
    const auto placement = ApplicationWindows::isOpen(window) ? Window(window.id).placement() : std::nullopt;
    return placement ? std::optional(placement->frame) : std::nullopt;
}

bool WindowFrames::move(const ApplicationWindow& target, const WindowRect& frame)
{
    if (!ApplicationWindows::isOpen(target))
        return false;
    Window window(target.id);
    const auto start = window.placement();
    if (!start || !window.allowedFrame(frame, *start))
        return false;
    window.leaveFullScreen();

    auto now = window.placement();
    std::optional<WindowRect> allowed;
    // Twice, since borders and shadows can come back late from a full screen.
    for (const auto patience : {1000ms, 60ms}) {
        allowed = now ? window.allowedFrame(frame, *now) : std::nullopt;
        if (!allowed)
            return false;
        if (now->frame == *allowed)
            return true;
        window.requestFrame(*allowed, *now);
        now = window.settledPlacement(*now, patience);
    }
    // Window managers take the steps of size more or less strictly.
    constexpr double nearby = 16;
    return now && (now->frame != start->frame || now->frame.approximatelyEquals(*allowed, nearby));
}

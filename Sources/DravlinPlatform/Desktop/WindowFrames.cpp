#include "Desktop/WindowFrames.h"

#include "Desktop/Displays.h"
#include "Windows/WindowLayoutPlanner.h"
#include "X11/Connection.h"

#include <cmath>
#include <functional>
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

// A window that came out larger than was wanted, or that is wanted on a display which has gone, would be out of sight.
WindowRect withinReach(WindowRect allowed, const WindowRect& wanted)
{
    const auto display = WindowLayoutPlanner::sourceDisplay(wanted, Displays::all());
    const bool fits = allowed.width <= wanted.width && allowed.height <= wanted.height;
    if (!display || (fits && display->visibleFrame.intersectionArea(wanted) > 0))
        return allowed;
    const WindowRect& room = display->visibleFrame;
    allowed.x = std::max(std::min(allowed.x, room.maxX() - allowed.width), room.x);
    allowed.y = std::max(std::min(allowed.y, room.maxY() - allowed.height), room.y);
    return allowed;
}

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

    // Nobody would see a minimised one move.
    void comeBack()
    {
        const auto isMinimized = [&] { return !statesAmong({"_NET_WM_STATE_HIDDEN"}).isEmpty(); };
        if (!isMinimized())
            return;
        ask("_NET_ACTIVE_WINDOW", {onBehalfOfTheUser});
        waitWhile(isMinimized);
    }

    // Window managers don't move what fills the screen. Gives the states that made it do so.
    QList<quint32> leaveFullScreen()
    {
        const auto filling = [&] {
            return statesAmong(
                {"_NET_WM_STATE_MAXIMIZED_VERT", "_NET_WM_STATE_MAXIMIZED_HORZ", "_NET_WM_STATE_FULLSCREEN"});
        };
        const QList<quint32> states = filling();
        changeStates(Change::remove, states);
        waitWhile([&] { return !filling().isEmpty(); });
        return states;
    }

    // KWin moves no window that stands at an edge by its own keys, and tells of that nowhere. This ends it.
    void leaveEdge()
    {
        const QList<quint32> fullHeight{atom("_NET_WM_STATE_MAXIMIZED_VERT")};
        changeStates(Change::add, fullHeight);
        changeStates(Change::remove, fullHeight);
    }

    enum class Change : quint32 { remove, add };
    void changeStates(Change change, const QList<quint32>& states)
    {
        for (qsizetype place = 0; place < states.size(); place += 2) // a message has room for two
            ask("_NET_WM_STATE", {quint32(change), states[place], states.value(place + 1), onBehalfOfTheUser});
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
        constexpr auto rest = 60ms, restOfShadows = 250ms; // GTK's themes let them grow
        const QDeadlineTimer end(2s); // a window may move by itself
        std::optional<Placement> last = before;
        for (QDeadlineTimer quiet(patience); last && !quiet.hasExpired() && !end.hasExpired();) {
            std::this_thread::sleep_for(pause);
            const auto now = placement();
            if (now != last)
                quiet.setRemainingTime(now && now->shadows == before.shadows ? rest : restOfShadows);
            last = now;
        }
        return last;
    }

    // The frame that the window's own rules let it have in place of that one. Nothing when its size is fixed to
    // another and matters.
    std::optional<WindowRect> allowedFrame(const WindowRect& frame, WindowFrames::Aim aim, const Placement& now)
    {
        const auto [left, right, top, bottom] = now.borders;
        const QList<quint32> rules = m_connection.numbers(m_id, "WM_NORMAL_HINTS");
        const Limits widths = limits(rules, 0), heights = limits(rules, 1);
        const WindowRect allowed{frame.x, frame.y, widths.nearest(frame.width - left - right) + left + right,
            heights.nearest(frame.height - top - bottom) + top + bottom};
        const bool isOtherSize = allowed.width != frame.width || allowed.height != frame.height;
        const bool isRefused = aim == WindowFrames::Aim::frame && widths.areFixed() && heights.areFixed();
        return isRefused && isOtherSize ? std::nullopt : std::optional(withinReach(allowed, frame));
    }

private:
    static constexpr quint32 onBehalfOfTheUser = 2;

    QList<quint32> statesAmong(const QList<QByteArray>& names)
    {
        QList<quint32> states = m_connection.numbers(m_id, "_NET_WM_STATE");
        states.removeIf([&](quint32 state) {
            return std::ranges::none_of(names, [&](const QByteArray& name) { return atom(name) == state; });
        });
        return states;
    }

    static void waitWhile(const std::function<bool()>& lasts)
    {
        for (const QDeadlineTimer patience(300ms); lasts() && !patience.hasExpired();)
            std::this_thread::sleep_for(pause);
    }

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

std::optional<WindowPlace> WindowFrames::move(const ApplicationWindow& target, const WindowPlace& place, Aim aim)
{
    if (!ApplicationWindows::isOpen(target))
        return std::nullopt;
    Window window(target.id);
    const auto start = window.placement();
    if (!start || !window.allowedFrame(place.frame, aim, *start))
        return std::nullopt;
    window.comeBack();
    const QList<quint32> filling = window.leaveFullScreen();
    const auto before = filling.isEmpty() ? start : window.settledPlacement(*start, 300ms);

    auto now = before;
    std::optional<WindowRect> allowed;
    // Once more, since borders and shadows can come back late from a full screen.
    constexpr auto first = 300ms, second = 1000ms, last = 60ms;
    for (const auto patience : {first, second, last}) {
        allowed = now ? window.allowedFrame(place.frame, aim, *now) : std::nullopt;
        if (!allowed)
            return std::nullopt;
        if (now->frame == *allowed)
            break;
        if (patience == second && now->frame == before->frame)
            window.leaveEdge();
        window.requestFrame(*allowed, *now);
        now = window.settledPlacement(*now, patience);
    }
    // Window managers take the steps of size more or less strictly.
    constexpr double nearby = 16;
    if (!now || (now->frame == start->frame && !now->frame.approximatelyEquals(*allowed, nearby)))
        return std::nullopt;
    window.changeStates(Window::Change::add, place.filling);
    return WindowPlace{before->frame, filling};
}

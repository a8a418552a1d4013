#include "Windows/WindowLayoutPlanner.h"

#include "Text/CanonicalText.h"

#include <algorithm>

using WindowLayoutPlanner::Displays;

namespace {

template <typename Condition>
std::optional<WindowDisplayGeometry> first(const Displays& displays, Condition condition)
{
    const auto found = std::find_if(displays.begin(), displays.end(), condition);
    return found == displays.end() ? std::nullopt : std::optional(*found);
}

std::optional<WindowDisplayGeometry> withName(const Displays& displays, const QString& name)
{
    const QString wanted = CanonicalText::lowerCased(name);
    return first(displays, [&](const auto& display) { return CanonicalText::lowerCased(display.name) == wanted; });
}

WindowDisplayGeometry mainDisplay(const Displays& displays)
{
    return first(displays, [](const auto& display) { return display.isMain; }).value_or(displays.first());
}

// From left to right, and from top to bottom where displays are stacked.
bool isBefore(const WindowDisplayGeometry& left, const WindowDisplayGeometry& right)
{
    const std::pair leftCorner(left.visibleFrame.x, left.visibleFrame.y);
    const std::pair rightCorner(right.visibleFrame.x, right.visibleFrame.y);
    return leftCorner < rightCorner || (leftCorner == rightCorner && CanonicalText::compare(left.id, right.id) < 0);
}

WindowDisplayGeometry neighbour(const WindowDisplayGeometry& source, Displays displays, qsizetype step)
{
    std::stable_sort(displays.begin(), displays.end(), isBefore);
    const auto found =
        std::find_if(displays.begin(), displays.end(), [&](const auto& display) { return display.id == source.id; });
    const qsizetype count = displays.size();
    return displays[(found - displays.begin() + step + count) % count];
}

}

std::optional<WindowDisplayGeometry> WindowLayoutPlanner::sourceDisplay(
    const WindowRect& frame, const Displays& displays)
{
    if (displays.isEmpty())
        return std::nullopt;
    const auto showsMore = [&frame](const WindowDisplayGeometry& left, const WindowDisplayGeometry& right) {
        const double leftArea = left.visibleFrame.intersectionArea(frame);
        const double rightArea = right.visibleFrame.intersectionArea(frame);
        return leftArea != rightArea ? leftArea > rightArea : CanonicalText::compare(left.id, right.id) < 0;
    };
    const WindowDisplayGeometry& display = *std::min_element(displays.begin(), displays.end(), showsMore);
    return display.visibleFrame.intersectionArea(frame) > 0 ? display : mainDisplay(displays);
}

std::optional<WindowDisplayGeometry> WindowLayoutPlanner::targetDisplay(
    const WindowDisplayPreference& preference, const WindowRect& currentFrame, const Displays& displays)
{
    const auto source = sourceDisplay(currentFrame, displays);
    if (!source)
        return std::nullopt;
    if (const auto* wanted = std::get_if<NamedDisplay>(&preference))
        return withName(displays, wanted->name).value_or(*source);
    if (const auto* wanted = std::get_if<IdentifiedDisplay>(&preference)) {
        const auto same = first(displays, [&](const auto& display) { return display.id == wanted->id; });
        return same ? same : withName(displays, wanted->fallbackName).value_or(*source);
    }
    switch (std::get<DisplayRole>(preference)) {
    case DisplayRole::current:
        return source;
    case DisplayRole::main:
        return mainDisplay(displays);
    case DisplayRole::next:
        return neighbour(*source, displays, 1);
    case DisplayRole::previous:
        return neighbour(*source, displays, -1);
    }
    Q_UNREACHABLE();
}

std::optional<WindowRect> WindowLayoutPlanner::targetFrame(
    const WindowLayoutSpec& layout, const WindowRect& currentFrame, const Displays& displays)
{
    const auto display = targetDisplay(layout.displayPreference, currentFrame, displays);
    if (!display || !layout.normalizedRect.isValid())
        return std::nullopt;
    return layout.normalizedRect.denormalized(display->visibleFrame);
}

std::optional<WindowRect> WindowLayoutPlanner::frameOnAdjacentDisplay(
    const WindowRect& currentFrame, const Displays& displays, const WindowDisplayPreference& direction)
{
    const auto* role = std::get_if<DisplayRole>(&direction);
    if (!role || (*role != DisplayRole::next && *role != DisplayRole::previous))
        return std::nullopt;
    const auto source = sourceDisplay(currentFrame, displays);
    const auto place = source ? NormalizedWindowRect::from(currentFrame, source->visibleFrame) : std::nullopt;
    if (!place)
        return std::nullopt;
    return place->denormalized(targetDisplay(direction, currentFrame, displays)->visibleFrame);
}

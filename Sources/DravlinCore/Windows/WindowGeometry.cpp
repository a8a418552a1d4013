#include "Windows/WindowGeometry.h"

#include <algorithm>
#include <cmath>

namespace {

bool isFraction(double number) { return number >= 0 && number <= 1; }

bool hasArea(const WindowRect& rect)
{
    return std::isfinite(rect.x) && std::isfinite(rect.y) && std::isfinite(rect.width) && std::isfinite(rect.height)
        && rect.width > 0 && rect.height > 0;
}

}

double WindowRect::area() const { return std::max(width, 0.0) * std::max(height, 0.0); }

double WindowRect::intersectionArea(const WindowRect& other) const
{
    const double left = std::max(x, other.x);
    const double top = std::max(y, other.y);
    return WindowRect{left, top, std::min(maxX(), other.maxX()) - left, std::min(maxY(), other.maxY()) - top}.area();
}

bool WindowRect::approximatelyEquals(const WindowRect& other, double tolerance) const
{
    const auto isNear = [tolerance](double left, double right) { return std::abs(left - right) <= tolerance; };
    return isNear(x, other.x) && isNear(y, other.y) && isNear(width, other.width) && isNear(height, other.height);
}

bool NormalizedWindowRect::isValid() const
{
    constexpr double farthestEdge = 1.000001; // thirds don't add up to exactly 1
    return isFraction(x) && isFraction(y) && isFraction(width) && isFraction(height) && width > 0 && height > 0
        && x + width <= farthestEdge && y + height <= farthestEdge;
}

WindowRect NormalizedWindowRect::denormalized(const WindowRect& visibleFrame) const
{
    return {visibleFrame.x + x * visibleFrame.width, visibleFrame.y + y * visibleFrame.height,
        width * visibleFrame.width, height * visibleFrame.height};
}

std::optional<NormalizedWindowRect> NormalizedWindowRect::from(const WindowRect& frame, const WindowRect& visibleFrame)
{
    if (!hasArea(frame) || !hasArea(visibleFrame))
        return std::nullopt;
    constexpr double smallest = 0.05;
    const double width = std::clamp(frame.width / visibleFrame.width, smallest, 1.0);
    const double height = std::clamp(frame.height / visibleFrame.height, smallest, 1.0);
    const NormalizedWindowRect place = {std::clamp((frame.x - visibleFrame.x) / visibleFrame.width, 0.0, 1 - width),
        std::clamp((frame.y - visibleFrame.y) / visibleFrame.height, 0.0, 1 - height), width, height};
    return place.isValid() ? std::optional(place) : std::nullopt;
}

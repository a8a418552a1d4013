#pragma once

#include "Windows/WindowLayoutSpec.h"

// Where windows go when there are several displays. No answer when no display is connected, or when a rectangle has no
// area; nothing is rounded.
namespace WindowLayoutPlanner {

using Displays = QList<WindowDisplayGeometry>;

// The display that a window is on: the one that shows most of it, or the main one when none shows any.
std::optional<WindowDisplayGeometry> sourceDisplay(const WindowRect& frame, const Displays& displays);

// A display that isn't there any more is replaced by the window's own.
std::optional<WindowDisplayGeometry> targetDisplay(
    const WindowDisplayPreference& preference, const WindowRect& currentFrame, const Displays& displays);

std::optional<WindowRect> targetFrame(
    const WindowLayoutSpec& layout, const WindowRect& currentFrame, const Displays& displays);

// The window at the same place of the next or previous display. No other direction has an answer.
std::optional<WindowRect> frameOnAdjacentDisplay(
    const WindowRect& currentFrame, const Displays& displays, const WindowDisplayPreference& direction);

}

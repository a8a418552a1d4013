#include "Integrations/WindowManagementService.h"

#include "Base/UUID.h"
#include "Desktop/Displays.h"
#include "Integrations/AccessibilityCapabilityService.h"
#include "Windows/WindowLayoutPlanner.h"

#include <QCoreApplication>

#include <cmath>

using namespace Qt::StringLiterals;
using Outcome = WindowManagementService::Outcome;
using enum Outcome::Kind;

namespace {

// Runs the work with the frame of that window, or tells why it can't.
template <typename Work>
auto withFrame(const std::optional<ApplicationWindow>& target, Work work) -> std::invoke_result_t<Work, WindowRect>
{
    if (!AccessibilityCapabilityService::shared().isTrusted())
        return Outcome{accessibilityRequired};
    if (!target || target->processID == QCoreApplication::applicationPid())
        return Outcome{targetUnavailable};
    const auto frame = WindowFrames::frame(*target);
    // Plasma's would move away with its wallpaper.
    if (!frame || frame->width <= 0 || frame->height <= 0 || ApplicationWindows::isWallpaper(*target))
        return Outcome{unsupportedWindow};
    return work(*frame);
}

std::optional<WindowPlace> writePlace(const ApplicationWindow& window, WindowPlace place, WindowFrames::Aim aim)
{
    constexpr double leastWidth = 80, leastHeight = 60;
    WindowRect& frame = place.frame;
    frame = {std::round(frame.x), std::round(frame.y), std::max(std::round(frame.width), leastWidth),
        std::max(std::round(frame.height), leastHeight)};
    return WindowFrames::move(window, place, aim);
}

}

WindowManagementService& WindowManagementService::shared()
{
    static WindowManagementService service;
    return service;
}

Outcome WindowManagementService::apply(const WindowLayoutSpec& layout, const std::optional<ApplicationWindow>& target)
{
    const std::scoped_lock lock(m_mutex);
    return withFrame(target, [&](const WindowRect& current) {
        const auto frame = WindowLayoutPlanner::targetFrame(layout, current, Displays::all());
        if (!frame)
            return Outcome{failed, u"Window layout could not be resolved for the current displays."_s};
        return move(*target, *frame, WindowFrames::Aim::frame, layout.title,
            u"The target application did not allow this window move."_s);
    });
}

Outcome WindowManagementService::moveToAdjacentDisplay(
    const WindowDisplayPreference& direction, const std::optional<ApplicationWindow>& target)
{
    const bool isNext = direction == WindowDisplayPreference(DisplayRole::next);
    if (!isNext && direction != WindowDisplayPreference(DisplayRole::previous))
        return {failed, u"Unsupported display direction."_s};
    const std::scoped_lock lock(m_mutex);
    return withFrame(target, [&](const WindowRect& current) {
        const auto displays = Displays::all();
        if (displays.size() < 2)
            return Outcome{failed, u"Only one display is currently available."_s};
        const auto frame = WindowLayoutPlanner::frameOnAdjacentDisplay(current, displays, direction);
        if (!frame)
            return Outcome{failed, u"The adjacent display could not be resolved."_s};
        return move(*target, *frame, WindowFrames::Aim::display,
            isNext ? u"Moved to next display"_s : u"Moved to previous display"_s,
            u"The target application did not allow moving this window between displays."_s);
    });
}

Outcome WindowManagementService::move(const ApplicationWindow& window, const WindowRect& frame, WindowFrames::Aim aim,
    const QString& success, const QString& failure)
{
    constexpr qsizetype mostUndoEntries = 32;
    const auto before = writePlace(window, {frame}, aim);
    if (!before)
        return {failed, failure};
    m_undoStack.append({window, *before});
    if (m_undoStack.size() > mostUndoEntries)
        m_undoStack.removeFirst();
    return {succeeded, success};
}

Outcome WindowManagementService::undoLastMove()
{
    const std::scoped_lock lock(m_mutex);
    if (!AccessibilityCapabilityService::shared().isTrusted())
        return {accessibilityRequired};
    if (m_undoStack.isEmpty())
        return {failed, u"There is no window move to undo in this session."_s};
    if (!writePlace(m_undoStack.last().window, m_undoStack.last().place, WindowFrames::Aim::frame))
        return {failed, u"The previous window is no longer available or could not be restored."_s};
    m_undoStack.removeLast();
    return {succeeded, u"Restored previous window frame"_s};
}

std::variant<SavedWindowLayout, Outcome> WindowManagementService::captureCurrentLayout(
    const QString& name, const std::optional<ApplicationWindow>& target)
{
    return withFrame(target, [&](const WindowRect& current) -> std::variant<SavedWindowLayout, Outcome> {
        const auto display = WindowLayoutPlanner::sourceDisplay(current, Displays::all());
        const auto place = display ? NormalizedWindowRect::from(current, display->visibleFrame) : std::nullopt;
        if (!place)
            return Outcome{failed, u"The current window frame could not be mapped to a display."_s};
        const QString trimmedName = name.trimmed();
        if (trimmedName.isEmpty())
            return Outcome{failed, u"A layout name is required."_s};
        return SavedWindowLayout{
            .id = newUpperCaseUUID(),
            .name = trimmedName,
            .normalizedRect = *place,
            .displayPreference = IdentifiedDisplay{display->id, display->name},
            .aliases = {},
            .tags = {u"window"_s, u"layout"_s},
            .createdAt = currentDate(),
            .updatedAt = currentDate(),
        };
    });
}

#include "Actions/Commands/WindowCommands.h"

#include "Actions/Attempt.h"
#include "Actions/CommandDispatch.h"
#include "Actions/CommandTables.h"
#include "Base/Overloaded.h"
#include "Documents/WindowLayoutStore.h"
#include "Integrations/WindowManagementService.h"
#include "Launcher/RecordChange.h"
#include "Launcher/Unavailable.h"
#include "Launcher/UnifiedLauncherResult.h"
#include "Look/Form.h"
#include "Text/Characters.h"
#include "Text/Words.h"

using namespace Qt::StringLiterals;
using Outcome = WindowManagementService::Outcome;

namespace {

const QString notMovable = u"The target application does not expose a movable focused window."_s;

QString statusOfMove(const Outcome& outcome)
{
    switch (outcome.kind) {
    case Outcome::Kind::accessibilityRequired:
        return u"Window management needs an X server with the XTEST extension and a window manager."_s;
    case Outcome::Kind::targetUnavailable:
        return u"No target application window is available."_s;
    case Outcome::Kind::unsupportedWindow:
        return notMovable;
    default:
        return outcome.message;
    }
}

QString statusOfCapture(const Outcome& outcome)
{
    switch (outcome.kind) {
    case Outcome::Kind::accessibilityRequired:
        return u"Saving a window layout needs an X server with the XTEST extension and a window manager."_s;
    case Outcome::Kind::targetUnavailable:
        return u"Open a target application, then invoke Save Current Window Layout again."_s;
    default:
        return statusOfMove(outcome);
    }
}

void moveWindow(LauncherContext& launcher, const std::function<Outcome()>& move)
{
    const Errand errand = launcher.errand();
    const auto report = [errand](const Outcome& outcome) {
        if (outcome.kind != Outcome::Kind::succeeded)
            return errand.tell(statusOfMove(outcome));
        errand.mention(outcome.message);
        errand.goBack();
    };
    attempt(errand, notMovable, move, report);
}

template <DisplayRole direction>
void moveWindowToAdjacentDisplay(LauncherContext& launcher, const CommandRequest&)
{
    moveWindow(launcher, [target = launcher.pasteTarget()] {
        return WindowManagementService::shared().moveToAdjacentDisplay(direction, target);
    });
}

void undoLastWindowMove(LauncherContext& launcher, const CommandRequest&)
{
    moveWindow(launcher, [] { return WindowManagementService::shared().undoLastMove(); });
}

void runBuiltinLayout(LauncherContext& launcher, const CommandRequest& request)
{
    runWindowLayout(launcher, BuiltinWindowLayouts::layout(request.command.id.rawValue).value());
}

void saveWindowLayout(UnifiedLauncherModel& model, const SavedWindowLayout& layout)
{
    const auto write = std::bind_front(&WindowLayoutStore::upsert, model.services().windowLayoutStore, layout);
    RecordChange change = RecordChange::of(write, u"Window layout saved"_s, u"Window layout could not be saved."_s);
    change.place = {u"window: "_s + layout.name, UnifiedLauncherResult{WindowLayoutMatch{layout}}.id()};
    changeRecord(model, change);
}

void captureAndSaveWindowLayout(LauncherContext& launcher, const QString& name)
{
    const Errand errand = launcher.errand();
    const auto capture = [name, target = launcher.pasteTarget()] {
        return WindowManagementService::shared().captureCurrentLayout(name, target);
    };
    const auto save = [errand](const std::variant<SavedWindowLayout, Outcome>& captured) {
        std::visit(Overloaded{[&](const SavedWindowLayout& layout) { saveWindowLayout(errand.model(), layout); },
                       [&](const Outcome& outcome) { errand.tell(statusOfCapture(outcome)); }},
            captured);
    };
    attempt(errand, notMovable, capture, save);
}

void promptWindowLayoutName(LauncherContext& launcher, const CommandRequest&)
{
    if (!launcher.services().windowLayoutStore)
        return launcher.errand().tell(Unavailable::windowLayouts);
    auto* const form = new Form(&launcher.window(), u"Save Current Window Layout"_s,
        u"Dravlin stores only the relative window frame and display preference. It does not save window content."_s);
    const auto* const name = form->addField({}, {}, u"Layout name"_s);
    const auto save = [&launcher, name](const Form::Reply& reply) {
        constexpr qsizetype longestName = 120;
        const QString typed = Characters::first(inOneLine(name->text()), longestName);
        reply.accept();
        if (typed.isEmpty())
            launcher.errand().mention(u"A window layout name is required."_s);
        else
            captureAndSaveWindowLayout(launcher, typed);
    };
    form->present({{u"Save"_s, save}, {u"Cancel"_s}});
}

void openWindowPermission(LauncherContext& launcher, const CommandRequest&)
{
    performCommand(launcher, CommandID{u"launcher.open-accessibility"_s});
}

}

void runWindowLayout(LauncherContext& launcher, const WindowLayoutSpec& layout)
{
    moveWindow(launcher,
        [layout, target = launcher.pasteTarget()] { return WindowManagementService::shared().apply(layout, target); });
}

CommandTable windowCommands()
{
    using enum CommandPermission;
    return {
        {"window.left-half"_L1, runBuiltinLayout, "Window: Left Half",
            "Move the active window to the left half of its display", "rectangle.lefthalf.inset.filled",
            "window, layout, left, half", "left half, window left", {"run", "Apply"}, accessibility},
        {"window.right-half"_L1, runBuiltinLayout, "Window: Right Half",
            "Move the active window to the right half of its display", "rectangle.righthalf.inset.filled",
            "window, layout, right, half", "right half, window right", {"run", "Apply"}, accessibility},
        {"window.top-half"_L1, runBuiltinLayout, "Window: Top Half",
            "Move the active window to the top half of its display", "rectangle.tophalf.inset.filled",
            "window, layout, top, half", "top half", {"run", "Apply"}, accessibility},
        {"window.bottom-half"_L1, runBuiltinLayout, "Window: Bottom Half",
            "Move the active window to the bottom half of its display", "rectangle.bottomhalf.inset.filled",
            "window, layout, bottom, half", "bottom half", {"run", "Apply"}, accessibility},
        {"window.maximize"_L1, runBuiltinLayout, "Window: Maximize", "Fill the current display's visible workspace",
            "rectangle.inset.filled", "window, layout, maximize, full", "maximize window, full window",
            {"run", "Apply"}, accessibility},
        {"window.center"_L1, runBuiltinLayout, "Window: Center", "Center the active window with comfortable margins",
            "rectangle.center.inset.filled", "window, layout, center", "center window", {"run", "Apply"},
            accessibility},
        {"window.left-third"_L1, runBuiltinLayout, "Window: Left Third", "Place the active window in the left third",
            "rectangle.split.3x1", "window, layout, left, third", "left third", {"run", "Apply"}, accessibility},
        {"window.center-third"_L1, runBuiltinLayout, "Window: Center Third",
            "Place the active window in the center third", "rectangle.split.3x1", "window, layout, center, third",
            "center third", {"run", "Apply"}, accessibility},
        {"window.right-third"_L1, runBuiltinLayout, "Window: Right Third", "Place the active window in the right third",
            "rectangle.split.3x1", "window, layout, right, third", "right third", {"run", "Apply"}, accessibility},
        {"window.left-two-thirds"_L1, runBuiltinLayout, "Window: Left Two Thirds",
            "Use two thirds of the display from the left", "rectangle.split.3x1", "window, layout, left, two thirds",
            "two thirds left", {"run", "Apply"}, accessibility},
        {"window.right-two-thirds"_L1, runBuiltinLayout, "Window: Right Two Thirds",
            "Use two thirds of the display from the right", "rectangle.split.3x1", "window, layout, right, two thirds",
            "two thirds right", {"run", "Apply"}, accessibility},
        {"window.next-display"_L1, moveWindowToAdjacentDisplay<DisplayRole::next>, "Window: Move to Next Display",
            "Preserve relative size and position on the next display", "display.2", "window, display, monitor, next",
            "next display, move monitor", {"run", "Move"}, accessibility},
        {"window.previous-display"_L1, moveWindowToAdjacentDisplay<DisplayRole::previous>,
            "Window: Move to Previous Display", "Preserve relative size and position on the previous display",
            "display.2", "window, display, monitor, previous", "previous display", {"run", "Move"}, accessibility},
        {"window.undo"_L1, undoLastWindowMove, "Undo Last Window Move",
            "Restore the previous frame from this Dravlin session", "arrow.uturn.backward", "window, undo, restore",
            "undo window", {"run", "Undo"}, accessibility},
        {"window.save-layout"_L1, promptWindowLayoutName, "Save Current Window Layout",
            "Capture this window's relative frame and display", "rectangle.badge.plus", "window, layout, save, capture",
            "save window layout, capture layout", {"run", "Save"}, accessibility},
        {"window.open-accessibility"_L1, openWindowPermission, "Window Management Permission",
            "Open macOS Accessibility privacy settings", "accessibility", "window, permission, accessibility, privacy",
            "window permission", {"open", "Open Settings"}},
    };
}

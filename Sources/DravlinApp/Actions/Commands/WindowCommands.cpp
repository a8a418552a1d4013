#include "Actions/Commands/WindowCommands.h"

#include "Actions/Attempt.h"
#include "Actions/CommandTables.h"
#include "Base/Overloaded.h"
#include "Desktop/DesktopWords.h"
#include "Documents/WindowLayoutStore.h"
#include "Integrations/WindowManagementService.h"
#include "Launcher/RecordChange.h"
#include "Launcher/Unavailable.h"
#include "Look/Form.h"
#include "Text/Characters.h"

using namespace Qt::StringLiterals;
using Outcome = WindowManagementService::Outcome;

namespace {

const QString notMovable = u"The target application does not expose a movable focused window."_s;

QString statusOfMove(const Outcome& outcome)
{
    switch (outcome.kind) {
    case Outcome::Kind::accessibilityRequired:
        return desktopWords(u"Window management needs Accessibility. Enable Dravlin in System Settings, then try the "
                            "command again."_s);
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
        return desktopWords(u"Allow Accessibility to save the current window layout, then try again."_s);
    case Outcome::Kind::targetUnavailable:
        return u"Open a target application, then invoke Save Current Window Layout again."_s;
    default:
        return statusOfMove(outcome);
    }
}

void moveWindow(LauncherContext& launcher, const std::function<Outcome()>& move)
{
    const auto report = [&launcher, asked = launcher.model().occasion()](const Outcome& outcome) {
        if (outcome.kind != Outcome::Kind::succeeded)
            return launcher.model().sendWord(statusOfMove(outcome));
        launcher.model().setStatusMessage(outcome.message);
        if (!asked.isOver())
            launcher.dismiss();
    };
    attempt(launcher, notMovable, move, report);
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
    UnifiedLauncherModel& model = launcher.model();
    const auto capture = [name, target = launcher.pasteTarget()] {
        return WindowManagementService::shared().captureCurrentLayout(name, target);
    };
    const auto save = [&launcher, &model](const std::variant<SavedWindowLayout, Outcome>& captured) {
        std::visit(Overloaded{[&](const SavedWindowLayout& layout) { saveWindowLayout(model, layout); },
                       [&](const Outcome& outcome) { launcher.model().sendWord(statusOfCapture(outcome)); }},
            captured);
    };
    attempt(launcher, notMovable, capture, save);
}

void promptWindowLayoutName(LauncherContext& launcher, const CommandRequest&)
{
    if (!launcher.services().windowLayoutStore)
        return launcher.say(Unavailable::windowLayouts);
    auto* const form = new Form(&launcher.window(), u"Save Current Window Layout"_s,
        u"Dravlin stores only the relative window frame and display preference. It does not save window content."_s);
    const auto* const name = form->addField({}, {}, u"Layout name"_s);
    const auto save = [&launcher, name](const Form::Reply& reply) {
        constexpr qsizetype longestName = 120;
        const QString typed = Characters::first(name->text().trimmed(), longestName);
        reply.accept();
        if (typed.isEmpty())
            launcher.model().setStatusMessage(u"A window layout name is required."_s);
        else
            captureAndSaveWindowLayout(launcher, typed);
    };
    form->present({{u"Save"_s, save}, {u"Cancel"_s}});
}

}

void runWindowLayout(LauncherContext& launcher, const WindowLayoutSpec& layout)
{
    moveWindow(launcher,
        [layout, target = launcher.pasteTarget()] { return WindowManagementService::shared().apply(layout, target); });
}

CommandTable windowCommands()
{
    CommandTable table = {
        {"window.next-display"_L1, moveWindowToAdjacentDisplay<DisplayRole::next>},
        {"window.previous-display"_L1, moveWindowToAdjacentDisplay<DisplayRole::previous>},
        {"window.undo"_L1, undoLastWindowMove},
        {"window.save-layout"_L1, promptWindowLayoutName},
    };
    for (const WindowLayoutSpec& layout : BuiltinWindowLayouts::all())
        table.append({layout.id, runBuiltinLayout});
    return table;
}

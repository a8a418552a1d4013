#include "Actions/CommandTables.h"

#include "Desktop/DesktopWords.h"
#include "Integrations/AccessibilityAutoPasteService.h"

#include <QCoreApplication>

using namespace Qt::StringLiterals;

namespace {

void openEmojiPicker(LauncherContext& launcher, const CommandRequest&)
{
    using Outcome = AccessibilityAutoPasteService::Outcome;
    const auto work = [target = launcher.pasteTarget()](
                          std::stop_token) { return AccessibilityAutoPasteService::openCharacterViewer(target); };
    const auto report = [&launcher](std::future<Outcome> opened) {
        const Outcome outcome = opened.get();
        if (outcome == Outcome::success)
            return launcher.hide();
        launcher.takeKeyboardBack(); // the other window may have got it already
        launcher.say(desktopWords(outcome == Outcome::notTrusted
                ? u"Allow Accessibility once, or use ⌃⌘Space / Fn-E directly in any app."_s
                : u"Could not open Emoji & Symbols. Use ⌃⌘Space / Fn-E directly in the target app."_s));
    };
    Background::run(&launcher.model(), Background::Kind::longWait, work, report).letFinish();
}

void quit(LauncherContext&, const CommandRequest&) { QCoreApplication::quit(); }

}

CommandTable launcherCommands()
{
    return {
        {"launcher.emoji-picker"_L1, openEmojiPicker},
        {"launcher.quit"_L1, quit},
    };
}

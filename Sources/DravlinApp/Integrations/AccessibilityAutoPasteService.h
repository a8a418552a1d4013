#pragma once

#include "Desktop/ApplicationWindows.h"

#include <functional>
#include <stop_token>

// Brings what the launcher has put on the clipboard into another program. Calls block for some 100 ms and may come from
// any thread. Without a target the active window gets it.
namespace AccessibilityAutoPasteService {

enum class Outcome {
    success,
    notTrusted,
    activationFailed, // the window didn't come to the front, so nothing was typed
    eventFailed,
    notText, // and the window takes nothing else, so nothing was typed
    onlyDesktop, // which takes no text, so nothing was typed
    notRead // the window didn't take what was copied, though the keys were pressed
};

struct SelectionOutcome {
    enum class Kind { selected, noSelection, notTrusted, activationFailed, failed };

    Kind kind;
    QString text; // exactly as selected

    bool operator==(const SelectionOutcome&) const = default;
};

// What the launcher does when it pastes into a native window of a Wayland desktop, which gets the keyboard only once
// the launcher has hidden. All of it is called on the thread that pastes.
struct FromLauncher {
    std::function<void()> makeWay; // the desktop asks the user whether Dravlin may press keys
    std::function<void()> comeBack; // they said yes
    std::function<void()> hide;
    std::stop_token end; // they have gone on to something else
};

// Waits for the user's answer where the desktop has to ask them, without a launcher for a minute at most.
Outcome paste(const std::optional<ApplicationWindow>& target, const std::optional<FromLauncher>& launcher = {});
// Starts the desktop's own choice of emoji.
Outcome openCharacterViewer(const std::optional<ApplicationWindow>& target);
SelectionOutcome selectedText(const std::optional<ApplicationWindow>& target);

}

#pragma once

#include "Desktop/ApplicationWindows.h"

#include <functional>

// Brings what the launcher has put on the clipboard into another program. Calls block for some 100 ms and may come from
// any thread. Without a target the active window gets it.
namespace AccessibilityAutoPasteService {

enum class Outcome {
    success,
    notTrusted,
    activationFailed, // the window didn't come to the front, so nothing was typed
    eventFailed
};

struct SelectionOutcome {
    enum class Kind { selected, noSelection, notTrusted, activationFailed, failed };

    Kind kind;
    QString text; // exactly as selected

    bool operator==(const SelectionOutcome&) const = default;
};

// A native window of a Wayland desktop gets the keyboard only once the launcher has hidden, so this calls hideLauncher,
// on its own thread. The first time, the desktop asks the user whether Dravlin may press keys. From the launcher that
// counts as notTrusted, and the user pastes again after answering; without a launcher, this waits for the answer.
Outcome paste(const std::optional<ApplicationWindow>& target, const std::function<void()>& hideLauncher = {});
// Starts the desktop's own choice of emoji.
Outcome openCharacterViewer(const std::optional<ApplicationWindow>& target);
SelectionOutcome selectedText(const std::optional<ApplicationWindow>& target);

}

#pragma once

#include "Desktop/ApplicationWindows.h"

#include <atomic>
#include <functional>

// Whether this desktop lets Dravlin press keys and see which window is active. The user can change that at any time, so
// it is found out anew each time.
class AccessibilityCapabilityService {
public:
    static AccessibilityCapabilityService& shared();

    // The first refusal of a launch says in the log what is missing.
    bool isTrusted();

private:
    std::atomic<bool> m_didPromptThisLaunch = false;
};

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

// A native window of a Wayland desktop gets the keyboard only once the launcher has hidden, which this may ask for from
// any thread. The desktop has to allow the keys. The launcher's user reads its question and pastes again; without a
// launcher, the answer is waited for.
Outcome paste(const std::optional<ApplicationWindow>& target, const std::function<void()>& hideLauncher = {});
// Starts the desktop's own choice of emoji.
Outcome openCharacterViewer(const std::optional<ApplicationWindow>& target);
SelectionOutcome selectedText(const std::optional<ApplicationWindow>& target);

}

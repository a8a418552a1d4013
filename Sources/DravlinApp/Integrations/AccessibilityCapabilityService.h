#pragma once

#include <atomic>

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

#pragma once

#include "Look/Controls.h"
#include "Look/Page.h"
#include "Settings/FirstRunExperienceStore.h"

#include <functional>

// Welcomes a new user, and asks for nothing. Whichever way they leave it, it doesn't come back by itself.
class FirstRunExperienceController final : public Page {
public:
    FirstRunExperienceController(const FirstRunExperienceStore& store, const std::function<void()>& openLauncher,
        const std::function<void()>& reviewPermissions);

    void show() { present(m_startButton); }

private:
    QPushButton* const m_startButton;
};

#pragma once

#include "Launcher/UnifiedLauncherModel.h"

// An export or import from its first question to its last sentence, for whichever window offers it. Where the user
// cancels, nothing changes and nothing is said.
struct ArchiveTransfer {
    UnifiedLauncherModel& model;
    QWidget& owner; // of the questions; it lives as long as the model
    std::function<void(const QString&)> say;

    void exportUserData() const;
    void importUserData() const;
    void exportProductivity() const;
    void importProductivity() const;
};

#pragma once

#include "Desktop/ApplicationWindows.h"

// The commands whose identifiers begin with "system.".
namespace SystemCommandExecutor {

struct Outcome {
    bool isSuccess;
    QString message;

    bool operator==(const Outcome&) const = default;
};

// Blocks until it is done, and may be called from any thread. The previous window's application is never hidden.
Outcome execute(const QString& identifier, const std::optional<ApplicationWindow>& previousWindow);

}

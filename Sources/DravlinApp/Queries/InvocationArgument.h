#pragma once

#include "Commands/LauncherQueryRouter.h"

// The text behind the scope prefix, for the built-in commands whose window starts with it: "cal: dentist".
std::optional<QString> invocationArgument(const LauncherQueryRoute& route, const CommandID& command);

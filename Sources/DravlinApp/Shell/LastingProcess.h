#pragma once

#include <functional>

// For a command whose effect ends with its process, such as a copy: `work` runs in a process that stays behind until
// `stay` returns, while whoever called the command has its output and status at once. Call it before any thread starts.
int runInLastingProcess(const std::function<int()>& work, const std::function<void()>& stay);

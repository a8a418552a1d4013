#pragma once

#include <QLatin1StringView>

inline constexpr QLatin1StringView isolatedRunnerFlag("--isolated-runner-v1");

// Reads a request, checks it afresh and becomes its program. Where it can't, it says why on standard error and ends
// with 125 or 126.
[[noreturn]] void isolatedRunnerMain();

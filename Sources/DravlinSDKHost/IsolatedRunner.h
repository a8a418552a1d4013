#pragma once

#include <QLatin1StringView>

inline constexpr QLatin1StringView isolatedRunnerFlag("--isolated-javascript-runner-v1");

// Reads a request, checks it afresh, runs the extension's JavaScript within narrow limits and writes the response.
[[noreturn]] void isolatedRunnerMain();

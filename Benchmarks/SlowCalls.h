#pragma once

#include <benchmark/benchmark.h>

#include <algorithm>
#include <array>
#include <chrono>

// Measures the time that 95 calls in 100 keep within: a launcher feels as slow as its slow searches. The call gets the
// number of its round, so that queries can take turns. Goes with UseManualTime().
template <typename Call>
void measureSlowCalls(benchmark::State& state, Call call)
{
    using Clock = std::chrono::steady_clock;
    for (auto _ : state) {
        std::array<double, 100> times;
        for (std::size_t round = 0; round < times.size(); ++round) {
            const auto start = Clock::now();
            benchmark::DoNotOptimize(call(int(round)));
            times[round] = std::chrono::duration<double>(Clock::now() - start).count();
        }
        std::sort(times.begin(), times.end());
        state.SetIterationTime(times[94]);
    }
}

#pragma once

#include <benchmark/benchmark.h>

#include <algorithm>
#include <array>
#include <chrono>

// Measures the time that 95 searches in 100 keep within: a launcher feels as slow as its slow searches. The search gets
// the number of its round, so that the queries take turns. Goes with UseManualTime().
template <typename Search>
void measureSlowSearches(benchmark::State& state, Search search)
{
    using Clock = std::chrono::steady_clock;
    for (auto _ : state) {
        std::array<double, 100> times;
        for (std::size_t round = 0; round < times.size(); ++round) {
            const auto start = Clock::now();
            benchmark::DoNotOptimize(search(int(round)));
            times[round] = std::chrono::duration<double>(Clock::now() - start).count();
        }
        std::sort(times.begin(), times.end());
        state.SetIterationTime(times[94]);
    }
}

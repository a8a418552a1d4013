#pragma once

#include <chrono>
#include <condition_variable>
#include <stop_token>

// Sleeps for so long, or until the stop. Answers whether the time is up.
inline bool pause(std::chrono::milliseconds duration, std::stop_token stop)
{
    std::mutex mutex;
    std::unique_lock lock(mutex);
    std::condition_variable_any().wait_for(lock, stop, duration, [] { return false; });
    return !stop.stop_requested();
}

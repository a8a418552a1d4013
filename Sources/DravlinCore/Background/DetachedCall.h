#pragma once

#include <chrono>
#include <condition_variable>
#include <future>
#include <memory>
#include <mutex>
#include <optional>
#include <stop_token>
#include <thread>

// Waits for a call that can't be interrupted, until it ends. Where there is a stop before, or the time is up, it gives
// nothing. The call runs to its end on a thread that nobody has to wait for, not even the end of the program, so it
// owns all that it touches.
template <typename Call, typename Result = std::invoke_result_t<Call>>
std::optional<std::future<Result>> outcomeUnlessStopped(Call call, const std::stop_token& stop,
    std::chrono::steady_clock::time_point deadline = std::chrono::steady_clock::time_point::max())
{
    struct Progress {
        std::mutex mutex;
        std::condition_variable_any changed;
        bool isDone = false;
    };
    if (stop.stop_requested())
        return std::nullopt;

    std::packaged_task<Result()> task(std::move(call));
    std::future<Result> outcome = task.get_future();
    const auto progress = std::make_shared<Progress>();
    std::thread([task = std::move(task), progress]() mutable {
        task();
        const std::lock_guard lock(progress->mutex);
        progress->isDone = true;
        progress->changed.notify_one();
    }).detach();

    std::unique_lock lock(progress->mutex);
    if (!progress->changed.wait_until(lock, stop, deadline, [&] { return progress->isDone; }))
        return std::nullopt;
    return outcome;
}

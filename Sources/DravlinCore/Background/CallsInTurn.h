#pragma once

#include "Background/DetachedCall.h"

#include <utility>

// Calls on something that may be out of reach for good, such as a disk on a server. One that takes longer than the
// patience gives nothing. Until it returns after all, the calls behind it give nothing at once, so no threads pile up.
class CallsInTurn {
public:
    explicit CallsInTurn(std::chrono::milliseconds patience) : m_patience(patience) { }

    // The call may outlast whoever made it, so it owns all that it touches.
    template <typename Call, typename Result = std::invoke_result_t<Call>>
    std::optional<std::future<Result>> outcome(Call call, const std::stop_token& stop = {})
    {
        std::unique_lock lock(m_line->mutex);
        while (m_line->isTaken) {
            const auto end = m_line->patienceEnd; // whoever comes first in this line moves it on
            const bool isFree = m_line->changed.wait_until(lock, stop, end, [this] { return !m_line->isTaken; });
            if (!isFree && (stop.stop_requested() || m_line->patienceEnd == end))
                return std::nullopt;
        }
        const auto patienceEnd = std::chrono::steady_clock::now() + m_patience;
        m_line->patienceEnd = patienceEnd;
        m_line->isTaken = true;
        lock.unlock();

        auto callInTurn = [call = std::move(call), turn = std::make_unique<Turn>(m_line)]() mutable {
            const auto ended = std::exchange(turn, nullptr); // with the call, as its future may be kept
            return call();
        };
        return outcomeUnlessStopped(std::move(callInTurn), stop, patienceEnd);
    }

private:
    struct Line {
        std::mutex mutex;
        std::condition_variable_any changed;
        std::chrono::steady_clock::time_point patienceEnd; // with the latest call
        bool isTaken = false;
    };
    class Turn {
    public:
        explicit Turn(std::shared_ptr<Line> line) : m_line(std::move(line)) { }
        ~Turn()
        {
            const std::lock_guard lock(m_line->mutex);
            m_line->isTaken = false;
            m_line->changed.notify_one();
        }

    private:
        const std::shared_ptr<Line> m_line;
    };

    const std::chrono::milliseconds m_patience;
    const std::shared_ptr<Line> m_line = std::make_shared<Line>();
};

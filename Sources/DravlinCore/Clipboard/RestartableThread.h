#pragma once

#include <thread>
#include <utility>

// A thread for work that is stopped and started again. Stopping never waits, though the work may be held up in a call.
// The work of the next start waits for it instead, and so does the end of this object: declare it as the last member,
// and nothing that the work uses goes before it. Whoever owns it guards the calls.
class RestartableThread {
public:
    // From a start to the next stop, even when the work came to its end by itself.
    bool isStarted() const { return m_thread.joinable() && !m_thread.get_stop_token().stop_requested(); }

    template <typename Work>
    void start(Work work)
    {
        if (isStarted())
            return;
        m_thread = std::jthread([before = std::move(m_thread), work = std::move(work)](std::stop_token stop) mutable {
            if (before.joinable())
                before.join();
            work(stop);
        });
    }

    void stop() { m_thread.request_stop(); }

private:
    std::jthread m_thread;
};

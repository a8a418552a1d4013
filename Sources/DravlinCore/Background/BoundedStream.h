#pragma once

#include <algorithm>
#include <condition_variable>
#include <cstddef>
#include <deque>
#include <mutex>
#include <optional>
#include <stop_token>

// A queue between threads that never makes its sender wait: when it is full, the oldest entry goes. One reader.
template <typename Entry>
class BoundedStream {
public:
    enum class Sent { kept, droppedOldest, streamEnded };

    explicit BoundedStream(std::size_t capacity) : m_capacity(std::max<std::size_t>(capacity, 1)) { }

    Sent send(Entry entry)
    {
        const std::lock_guard lock(m_mutex);
        if (m_hasEnded)
            return Sent::streamEnded;
        const bool isFull = m_entries.size() == m_capacity;
        if (isFull)
            m_entries.pop_front();
        m_entries.push_back(std::move(entry));
        m_changed.notify_one();
        return isFull ? Sent::droppedOldest : Sent::kept;
    }

    // Waits for the next entry. Nothing comes once the stream has ended and is empty, or when the reader is stopped,
    // which ends the stream too.
    std::optional<Entry> next(std::stop_token stop)
    {
        std::unique_lock lock(m_mutex);
        m_changed.wait(lock, stop, [this] { return m_hasEnded || !m_entries.empty(); });
        if (stop.stop_requested()) {
            m_hasEnded = true;
            m_entries.clear();
        }
        if (m_entries.empty())
            return std::nullopt;
        Entry entry = std::move(m_entries.front());
        m_entries.pop_front();
        return entry;
    }

    // The reader still gets what was sent before.
    void end()
    {
        const std::lock_guard lock(m_mutex);
        m_hasEnded = true;
        m_changed.notify_one();
    }

private:
    const std::size_t m_capacity;
    std::mutex m_mutex;
    std::condition_variable_any m_changed;
    std::deque<Entry> m_entries;
    bool m_hasEnded = false;
};

#pragma once

#include <condition_variable>
#include <cstdint>
#include <deque>
#include <functional>
#include <mutex>
#include <optional>
#include <vector>

// Asks the sound server, and neither opens a microphone nor starts a server.
bool hasMicrophone();

// A recording of the microphone. It must last until the process ends, since a sound server can keep a reader for ever.
class Microphone {
public:
    using Piece = std::vector<std::int16_t>; // a tenth of a second

    // Begins at once, and tells from another thread when the first sound is there.
    explicit Microphone(std::function<void()> firstSound);

    // Waits for the next piece. Nothing when the recording is over, or when even silence has stopped coming.
    std::optional<Piece> next();
    // Only what is being said at this moment still belongs to the recording.
    void close();
    // Whether the recording ended without close().
    bool hasFailed();

private:
    void record();

    const std::function<void()> m_firstSound;
    std::mutex m_mutex;
    std::condition_variable m_changed;
    std::deque<Piece> m_pieces;
    bool m_isClosing = false;
    bool m_isOver = false;
};
